// shots: saves a picture of every window, with a record of the demo company or a sample record.
//
//   shots DIR           all windows
//   shots DIR 347 350   only these window classes
#include "samples.h"

#include "app/wiring.h"
#include "core/services.h"
#include "database/engine/engine.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "definitions/languagefile.h"
#include "desk/qt/qtdesktop.h"
#include "exchange/import/import.h"
#include "registers/RcVc.h"
#include "support/paths.h"
#include "values/Medium.h"
#include "windows/frame/commands.h"
#include "windows/frame/frame.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/window/controls.h"
#include "windows/window/events.h"
#include "windows/window/pages.h"
#include "windows/window/painting.h"
#include "windows/window/windowrecord.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <set>

namespace {

// Used both for records in a register and for rows in a record. The longer sample lists have five
// entries too, so these texts do not repeat within one set.
constexpr int recordsEach = 5;

// Lays the rows end to end in one block: with a row size of 40 it has 200 bytes, and row 3 starts
// at 120. The vector starts as zeros, so fields without a sample value stay zero.
Handle TypicalRows(const RowDesc &rows) {
  std::vector<std::byte> data(static_cast<std::size_t>(rows.size) * recordsEach);
  for (int i = 0; i < recordsEach; i++) FillTypical(rows.fields, 1, i, data.data() + i * rows.size);
  return M4HandleFrom(data.data(), static_cast<std::int32_t>(data.size()));
}

// Leaves a register alone if it already holds records, so imported data is not mixed with samples.
// Registers without fields or a main key are skipped as well.
void StoreTypicalRecords(const RecordDesc &desc) {
  if (desc.fields.empty() || !desc.mainKey() || CountRecords(desc.number) > 0) return;
  std::vector<std::byte> record(desc.size);
  for (int n = recordsEach; n-- > 0;) {
    // Needed on each pass, because the fields that get no sample value would otherwise keep what
    // the previous pass left, the rows handle included.
    ClearRecord(desc.number, record.data());
    FillTypical(desc.fields, 1, n, record.data());
    // FillTypical passes over handle fields, so the rows are attached here. A negative offset
    // means that the record has no place for them.
    if (desc.rows && desc.rowsOffset >= 0) {
      const Handle rows = TypicalRows(*desc.rows);
      std::memcpy(record.data() + desc.rowsOffset, &rows, sizeof rows);
    }
    Recid id = 0;
    StoreRecord(desc.number, record.data(), false, id);
  }
  ClearRecord(desc.number, record.data());
}

void StoreTypicalSettings(const BlockDesc &desc) {
  if (desc.rows && M4GetHandleSize(BlockRows(desc.number)) == 0) StoreBlockHandle(desc.number, TypicalRows(*desc.rows));
}

// Imports the demo company, and adds sample records to registers and settings that are empty there.
bool FillCompany() {
  for (const char *file : {"company/DEFAULT.TXT", "company/DEMO.TXT"}) {
    // Import state is global, so it is reset to keep the second file from starting with what the
    // first left behind.
    currentRun = {};
    if (!ImportTextFile(SourceFile(file))) return false;
  }
  // Samples come after both imports, since the tests for emptiness must see the imported data.
  for (const BlockDesc &block : AllBlocks()) StoreTypicalSettings(block);
  for (Register number = 1; number <= LastRegister; number++) StoreTypicalRecords(DescribeRecord(number));
  return true;
}

// Gives 0 for a window class without a register. The record is read only to learn its id, and its
// contents are cleared again.
Recid FirstRecord(Register number) {
  Recid id = 0;
  std::vector<std::byte> record(DescribeRecord(number).size);
  if (number > 0 && ReadNthRecord(number, 1, record.data(), &id)) ClearRecord(number, record.data());
  return id;
}

// A row of kind 1 exists already. Adds one row of each other kind that the window has columns for.
void AddRowsOfOtherKinds(Window window) {
  // May be null for a window without rows. It is used only inside the loop, which does not run
  // unless a column has a kind other than 1.
  const auto &rows = DescribeRecord(WindowRegister(window)).rows;
  std::set<int> kinds;
  for (const MatrixColumn &column : WindowDefinition(window).columns) kinds.insert(column.rowKind);
  kinds.erase(1);
  for (const int kind : kinds) {
    const int row = MatrixRowCount(window);
    InsertMatrixRow(window, row, kind);
    // The address is taken after the insert on every pass, as an earlier one need not cover the
    // new row.
    auto *data = static_cast<std::byte *>(M4HandleData(WindowRowsHandle(window))) + row * rows->size;
    // Fields of kind 1 are filled first, then those of the row's own kind, which win where the two
    // share bytes.
    for (const int each : {1, kind}) FillTypical(rows->fields, each, row, data);
    const auto number = static_cast<std::int16_t>(kind);
    // Must follow the filling, which can write 1 into the field for the kind.
    std::memcpy(data + WindowDefinition(window).matrices[0].kindOffset, &number, sizeof number);
  }
}

// Returns the files that were really written, so the list is empty when the window does not open.
std::vector<std::filesystem::path> Draw(int windowClass, const std::filesystem::path &folder) {
  std::vector<std::filesystem::path> drawn;
  const Window window = OpenWindowOfClass(windowClass, {.record = FirstRecord(GetWindowDef(windowClass).record)});
  if (!window) return {};
  CommitFieldEdit(window);
  AddRowsOfOtherKinds(window);
  if (const WindowType type = WindowTypeOf(window);
      type == wtReportSpec || type == wtExportSpec || type == wtMaintSpec) {
    TellInitSpecification(window); // fills in the defaults, as a navigator does
    // Set after the defaults, which could otherwise replace it.
    Shown<RcVc>(window).Media = Medium::window;
  }
  // Paints again before each picture, because the tab or page has changed since the last one.
  const auto save = [&](const std::string &name) {
    PaintWindow(window);
    const std::filesystem::path file = folder / (name + ".png");
    if (desk::SaveScreenshot(*desktop, WindowAt(window).shown, file)) drawn.push_back(file);
  };
  char name[16];
  // Class 47 gives 047.png, its second tab 047-tab2.png and its second page 047-2.png.
  std::snprintf(name, sizeof name, "%03d", windowClass);
  save(name);
  int tabs = 1;
  for (const MatrixColumn &column : WindowDefinition(window).columns) tabs = std::max<int>(tabs, column.tab);
  for (int tab = 2; tab <= tabs; tab++) {
    SelectTab(window, tab);
    save(std::string(name) + "-tab" + std::to_string(tab));
  }
  for (int page = 2; page < PageCount(window); page++) {
    ShowPage(window, page, true);
    save(std::string(name) + "-" + std::to_string(page));
  }
  CloseWindowSlot(window);
  FreeClosedRecords();
  return drawn;
}

} // namespace

// Returns 2 when no folder is given and 1 when the setup fails.
int main(int count, char **arguments) {
  if (count < 2) {
    std::fprintf(stderr, "shots <folder for the pictures> [<number of a window>...]\n");
    return 2;
  }
  const std::filesystem::path folder = std::filesystem::absolute(arguments[1]);
  std::filesystem::create_directories(folder);
  const std::filesystem::path company = folder / "SHOTS.ODB";
  // Removes the company of an earlier run, so that each run starts from an empty database.
  std::filesystem::remove(company);
  // Must be set before the desktop opens, as Qt chooses its platform when the application object
  // is created. This one needs no display.
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  const auto shown = desk::OpenQtDesktop(count, arguments);
  // A plain pointer for the rest of the program, while shown keeps the ownership.
  desktop = shown.get();

  const std::string problem =
      LoadDefinitions(FindLanguageFile(std::filesystem::read_symlink("/proc/self/exe").parent_path()));
  if (!problem.empty()) {
    std::fprintf(stderr, "%s\n", problem.c_str());
    return 1;
  }
  JoinTables();
  runMode = RunMode::standalone;
  // Creating and opening report success as 0, but the session reports it as true. Each step runs
  // only if the one before it succeeded.
  if (D4CreateDatabase(company) != 0 || D4OpenDatabase(company) != 0 || !InitDatabaseSession()) return 1;
  desktop->loop.serve(&FrameProgram());
  desktop->windows.openFrame("Ovrin", 70);
  if (!FillCompany()) return 1;

  int drawn = 0;
  // Class 1 is no window: it describes the buttons and icons of the frame's bars.
  for (int windowClass = 2; windowClass < Language::windowClasses; windowClass++) {
    // Without numbers every class is wanted. An argument that is no number becomes 0, which
    // matches nothing, as the classes here start at 2.
    const bool wanted = count == 2 || std::any_of(arguments + 2, arguments + count,
                                                  [&](const char *number) { return std::atoi(number) == windowClass; });
    if (wanted && WindowClassDefined(windowClass)) drawn += static_cast<int>(Draw(windowClass, folder).size());
  }
  std::printf("%d pictures in %s\n", drawn, folder.c_str());
  // _Exit does not flush the output buffers, so without this the line above could be lost.
  std::fflush(stdout);
  std::_Exit(0); // ends without closing the company, which is not needed any more
}
