// Imports a text file section by section, whichever program wrote it.
#include "exchange/backup/sections.h"
#include "blocks/FiscalYearsBlock.h"
#include "blocks/FormatsBlock.h"
#include "blocks/InterestBlock.h"
#include "blocks/KeyFiguresBlock.h"
#include "blocks/PayModesBlock.h"
#include "core/userbreak.h"
#include "database/engine/engine.h"
#include "database/network/needs.h"
#include "database/records/imports.h"
#include "database/records/records.h"
#include "database/records/route.h"
#include "definitions/compiler/needs.h"
#include "exchange/backup/agreement.h"
#include "exchange/backup/backup.h"
#include "exchange/backup/statistics.h"
#include "exchange/codes.h"
#include "exchange/company.h"
#include "exchange/import/door.h"
#include "exchange/import/fiscalyears.h"
#include "exchange/import/import.h"
#include "exchange/import/incomingrecords.h"
#include "exchange/import/keptsettings.h"
#include "exchange/older/sections.h"
#include "exchange/projects/door.h"
#include "exchange/sectionnames.h"
#include "exchange/text/blockform.h"
#include "exchange/text/form.h"
#include "exchange/text/references.h"
#include "exchange/text/writtendays.h"
#include "ledger/books/references.h"
#include "ledger/records/documentkinds.h"
#include "messages/Common.h"
#include "messages/Import.h"
#include "output/needs.h"
#include "output/pagesetup.h"
#include "output/runs.h"
#include "registers/AccessVc.h"
#include "registers/AssetVc.h"
#include "registers/AttachedVc.h"
#include "registers/BFVc.h"
#include "registers/BalRowVc.h"
#include "registers/BankVc.h"
#include "registers/BudgetVc.h"
#include "registers/CustVc.h"
#include "registers/DelModeVc.h"
#include "registers/DelTermsVc.h"
#include "registers/DocVc.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemStatusVc.h"
#include "registers/ItemVc.h"
#include "registers/PaySlipVc.h"
#include "registers/PayTermsVc.h"
#include "registers/PersonVc.h"
#include "registers/ProjBudgetVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/ReceiptVc.h"
#include "registers/RevBudgetVc.h"
#include "registers/SerialStatusVc.h"
#include "registers/SupplierVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/TransactionVc.h"
#include "registers/UnitVc.h"
#include "registers/traits.h"
#include "texts/ImportRights.h"
#include "windows/frame/access.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>

namespace {

// ---- what is imported -----------------------------------------------------------------------------------------------

// The name of a section in files of older program versions, its register, and the version of its column layout
// (exchange/text/layouts.h).
struct OlderLayout {
  std::string_view name;
  Register number;
  int version;
};
constexpr OlderLayout olderLayouts[] = {
    {"kund1", CustVc::number, 1},
    {"artikel1", ItemVc::number, 1},
    // Only used to find out in which order the file writes day, month and year. The invoices themselves are imported by
    // exchange/older.
    {"lfakthuvud", PurchInvVc::number, 99},
    {"purchase1", GoodsInVc::number, 1},
    {"betal2", ReceiptVc::number, 2},
    {"budford", BFVc::number, 1},
    {"budg", BudgetVc::number, 1},
    {"budget", BudgetVc::number, 1},
    {"budg1v2", BudgetVc::number, 2},
    {"budg2v2", RevBudgetVc::number, 2},
    {"shipdeal", DelTermsVc::number, 1},
    {"leverant\xF6r1", SupplierVc::number, 1},
    {"access", AccessVc::number, 1},
    {"projects", ProjectVc::number, 1},
    {"TimeSheets", TimeSheetVc::number, 1},
    {"qt1", QTVc::number, 1},
    {"qt2", QTVc::number, 2},
    {"betvillk1", PayTermsVc::number, 1},
    {"at", AssetVc::number, 1},
    {"doc", DocVc::number, 1},
    {"doc2", DocVc::number, 2},
    {"empl0", PersonVc::number, 1},
    {"dm", DelModeVc::number, 1},
    {"enhet1", UnitVc::number, 1},
    {"emppay1", PaySlipVc::number, 0},
    {"bank", BankVc::number, 1},
    {"trans3", TransactionVc::number, 4},
};
constexpr std::pair<std::string_view, BlockNumber> olderSettings[] = {
    {"bets\xE4tt1", PayModesBlock::number},
    {"faktr\xE4nta1", InterestBlock::number},
};
// Sections that are skipped: the program reads `setuptcp` only from the file MOTCP.INI, and does not use the others.
constexpr std::string_view passedSections[] = {"rabatt1", "mlc", "fgres", "defblock", "setuptcp"};

// Whether the rest of the line is empty. If so, the line is the name of a section, otherwise it is a record.
bool NothingFollows() {
  while (!importFile.atLineEnd())
    if (!importFile.field().empty()) return false;
  return true;
}

// Whether the company has stock or had some. Serial numbers show this even after all units have been sold.
bool HasStock() {
  if (CountRecords(SerialStatusVc::number) > 0) return true;
  for (auto &status : Walk<ItemStatusVc>())
    if (!status->InStock.isZero() || !status->FirstQty.isZero()) return true;
  return false;
}

// Returns the posting date of the document that was just read, as it is written in the file. If it is missing, returns
// the first date field, such as the invoice date.
std::string DayOfDocument(const DocumentKind &kind) {
  const auto written = [](std::int32_t offset) {
    const auto day = std::ranges::find(importFile.days, offset, [](const auto &of) { return of.first->offset; });
    return day == importFile.days.end() ? std::string() : day->second;
  };
  const std::string own = written(kind.date);
  const auto &fields = DescribeRecord(kind.number).fields;
  return own.empty() ? written(std::ranges::find(fields, ftDate, &FieldDesc::type)->offset) : own;
}

class Sections {
public:
  void run() {
    if (const std::string day = dayInOtherOrder(); !day.empty()) return FailRun(msg::DatesInOtherOrder, day);
    importFile.readAsOthersWrite();
    bool isFirst = true; // whether no line with data has come yet
    for (bool afterBlank = true; importFile.nextLine(); afterBlank = !importFile.holdsData()) {
      if (!importFile.holdsData()) continue;
      const std::string name(importFile.field());
      if (std::exchange(isFirst, false) && name == backupBegin) {
        if (!mayRestore()) return;
        beginBackup();
        continue;
      }
      if (readMarked(name)) continue;
      const bool isName = NothingFollows();
      if (isName) ShowStatusText(name, 1);
      if (isName) older_.beforeSection(name);
      if (!isName || !readNamed(name)) leaveOut(isName && afterBlank, name);
    }
    older_.finish();
    tell();
    if (formats_ && !hasRecords_ && !userBreak)
      StoreBlock(FormatsBlock::number, M4HandleData(formats_.get()), sizeof(FormatsBlock));
  }

private:
  // ---- sections with a number behind their name
  bool readMarked(std::string_view name) {
    if (name == versionNumber)
      sequence_ = sequenceHere(TextToInt(importFile.field()));
    else if (name == companyNumber)
      compnr = nextNumber();
    else if (name == keyFigures)
      readKeyFigures(nextNumber());
    else
      return false;
    return true;
  }

  bool readNamed(std::string_view name) {
    if (name == backupEnd) {
      endMissing_ = false;
    } else if (name == "format") {
      importFile.nextLine();
      readFormat();
    } else if (name == statementRows) {
      readStatementRows();
    } else if (name == formsOfDocuments || name == numberSeries) {
      importFile.nextLine();
      readSharedBlock(name, nextNumber());
    } else if (name == agreementSection) {
      restoringBackup ? ReadAgreement() : passRecords();
    } else if (std::ranges::find(passedSections, name) != std::end(passedSections)) {
      passRecords();
    } else if (!readSettings(name)) {
      hasRecords_ = true;
      return readOlder(name) || readRecords(name) || readStatistics(name) || readBudgetsOfProjects(name);
    }
    return true;
  }

  bool readOlder(std::string_view name) {
    const bool isOlder = older_.read(name, [&](bool may) { return isOpen(may, name); });
    keepFormat();
    return isOlder;
  }

  bool readBudgetsOfProjects(std::string_view name) {
    if (!IsProjectSection(name)) return false;
    const bool may = MayImportRecordsOf(ProjBudgetVc::number) && MayImportRecordsOf(ProjTransVc::number);
    isOpen(may, name) ? ReadProjectSection(name) : passRecords();
    return true;
  }

  static std::int16_t nextNumber() { return static_cast<std::int16_t>(TextToInt(importFile.field())); }
  static void passRecords() {
    while (importFile.nextRecord()) {
    }
  }

  // ---- the file as a whole ------------------------------------------------------------------------------------------

  void beginBackup() {
    importFile.readAsOthersWrite(false);
    endMissing_ = importFile.hasAllFields = importFile.field() == endIsMarked;
    restoringBackup = true;
    if (EmptyNewCompany()) lastOfEmptied_ = D4LastSeqnr();
    for (auto &unit : Walk<SerialStatusVc>())
      unitsBefore_[MainKeyText(SerialStatusVc::number, &*unit).str()] = unit->SerialQty;
  }

  // A higher number means a newer record. An example: if the new company has already used the numbers 1 to 50, the
  // record with number 3 in the backup gets number 53.
  std::int32_t sequenceHere(std::int32_t told) const {
    return told > 0 && told <= std::numeric_limits<std::int32_t>::max() - lastOfEmptied_ ? told + lastOfEmptied_ : told;
  }

  // Only users without an access group, whose rights are not limited, may restore a backup: it can change the stock and
  // the books without any document.
  static bool mayRestore() {
    const bool may = CurrentSession().rights.empty();
    if (!may) TellAtImportEnd(texts::ImportRights::BackupNotAllowed);
    if (!may) runFailed = true;
    return may;
  }

  // `may` says whether the user has the right to import this section. If not, a message names the section at the end of
  // the import. Returns `may`.
  bool isOpen(bool may, std::string_view section) {
    if (!may) closed_.emplace(section);
    return may;
  }

  // Whether the file breaks off in the line that was just read, so that the record may be incomplete.
  bool isCutHere() const { return endMissing_ && !importFile.lineWasEnded(); }

  // The file's own formats are used up to its end, even if the file also changes the company's format settings.
  void readFormat() {
    if (const auto text = importFile.field(); !text.empty()) dateOrder_ = static_cast<std::int16_t>(TextToInt(text));
    if (const auto text = importFile.field(); !text.empty()) {
      const char separator = static_cast<char>(TextToInt(text));
      decimalSeparator_ = std::string_view(&separator, 1);
    }
    const std::string_view platform = importFile.field();
    importFile.foreignCharacters = !platform.empty() && TextToInt(platform) != OwnPlatformCode;
    keepFormat();
  }
  void keepFormat() const {
    formats.dateOrder = dateOrder_;
    formats.decimalSeparator = decimalSeparator_;
  }

  // ---- settings -----------------------------------------------------------------------------------------------------

  bool readSettings(std::string_view name) {
    const auto older = std::ranges::find(olderSettings, name, &std::pair<std::string_view, BlockNumber>::first);
    for (const BlockDesc &block : AllBlocks())
      if (older != std::end(olderSettings) ? block.number == older->second : SectionName(block) == name) {
        readBlock(block);
        return true;
      }
    return false;
  }

  void readKeyFigures(BlockNumber number) {
    readSharedBlock(keyFigures, number < 1 ? KeyFiguresBlock::number : number);
  }

  // Reads a section whose name several settings blocks share. `number` tells which block it is. If no block with this
  // section name has the number, the section is left out.
  void readSharedBlock(std::string_view name, BlockNumber number) {
    const BlockDesc *block = FindBlockDesc(number);
    const bool isSeries = block && block->rows && block->rows->find("SeriesText");
    if (block && (name == numberSeries ? isSeries : SectionName(*block) == name))
      readBlock(*block);
    else
      leaveOut(true, name), passRecords();
  }

  // Reads and stores a settings block. If a number or date in it cannot be read, the whole block is left out. An
  // exception are the fiscal years: only the wrong ones are left out.
  void readBlock(const BlockDesc &block) {
    const std::int64_t line = importFile.lineNumber();
    importFile.beginRecord();
    OwnedHandle data = BlockForm(block).read(importFile);
    if (!isOpen(MayChangeSettings(block.number), SectionName(block))) return keepFormat();
    if (isCutHere() || importFile.hasHoleSince(line) ||
        (block.number != FiscalYearsBlock::number && !incoming_.isRead()))
      return;
    incoming_.noteCut(SectionName(block));
    if (TranslatesCodes()) TranslateBlockCodes(block, data.get());
    if (!restoringBackup) KeepWhatBooksStandOn(block.number, data);
    if (block.number == FiscalYearsBlock::number && !importFile.hasAllFields) AddToFiscalYears(data);
    if (block.number == FormatsBlock::number && !restoringBackup && hasBegun_) {
      formats_ = std::move(data);
      return keepFormat();
    }
    if (block.fixed())
      StoreBlock(block.number, M4HandleData(data.get()), block.size);
    else
      StoreBlockHandle(block.number, data.get());
    sequence_ = 0;
    keepFormat();
    ShowImported(block.name);
  }

  // ---- records ------------------------------------------------------------------------------------------------------

  // Whether to import stock figures and serial numbers. From a backup, they are always imported. From other files, they
  // are imported only into a company without stock, and only if the rights of the user are not limited.
  bool takesStock() const { return restoringBackup || (!hadStock_ && CurrentSession().rights.empty()); }

  // True if the restored documents have not changed the quantity of this serial number. Then the backup has nothing
  // newer, and the company's quantity is kept.
  bool isNewerHere(const SerialStatusVc &unit) const {
    const auto before = unitsBefore_.find(MainKeyText(SerialStatusVc::number, &unit).str());
    return before != unitsBefore_.end() &&
           before->second == Find<SerialStatusVc>(unit.SerialItem, unit.SerialNo, unit.SerialLocation)->SerialQty;
  }

  struct RecordSection {
    Register number;
    TextForm form;
  };
  std::optional<RecordSection> recordsIn(std::string_view name) const {
    const auto *older = std::ranges::find(olderLayouts, name, &OlderLayout::name);
    if (older != std::end(olderLayouts)) return RecordSection{older->number, TextForm(older->number, older->version)};
    for (Register number = 1; number <= LastRegister; number++)
      if ((takesStock() ? ComesWithBackup(number) : IsInBackup(number)) && SectionName(number) == name)
        return RecordSection{number, TextForm(number, restoringBackup ? TextOf::backup : TextOf::records)};
    return {};
  }

  bool readRecords(std::string_view name) {
    const auto section = recordsIn(name);
    if (section) readRecords(section->number, section->form);
    return section.has_value();
  }

  // Returns a date which shows that the file writes dates in another order than the company, or an empty text.
  std::string dayInOtherOrder() const {
    DaysOfDocuments days;
    bool tellsOrder = false;
    importFile.readAsOthersWrite();
    while (!tellsOrder && importFile.nextLine()) {
      const std::string name(importFile.field());
      tellsOrder = name == backupBegin || name == "format";
      const auto section = NothingFollows() ? recordsIn(name) : std::nullopt;
      const DocumentKind *kind = section ? FindDocumentKind(section->number) : nullptr;
      if (!kind) continue;
      const RecordBuffer document(kind->number);
      while (importFile.nextRecord()) {
        ClearRecord(kind->number, document.get());
        section->form.readAsItStands(importFile, document.get());
        days.add(DayOfDocument(*kind));
      }
    }
    importFile.restart();
    return tellsOrder ? std::string() : days.inOtherOrder();
  }

  // Reads monthly statistics from a backup. They replace those that the import has computed from invoices. In other
  // files, they are skipped.
  bool readStatistics(std::string_view name) {
    for (Register number = 1; number <= LastRegister; number++)
      if (restoringBackup && IsStatistics(number) && SectionName(number) == name) {
        ReadStatistics(number, isOpen(MayImportRecordsOf(number), name));
        return true;
      }
    return false;
  }

  void readRecords(Register number, const TextForm &form) {
    const bool replaces = std::ranges::count(RegisterTrait::fixed, number) == 0;
    const bool stores = isOpen(MayImportRecordsOf(number), SectionName(number));
    const RecordBuffer record(number);
    while (importFile.nextRecord()) {
      ClearRecord(number, record.get());
      if (!stores)
        form.read(importFile, record.get());
      else if (incoming_.read(form, number, record.get()))
        store(number, record.get(), replaces);
      ShowImported(GetRecordKeyText(number, record.get()));
    }
  }

  void store(Register number, void *record, bool replaces) {
    if (isCutHere()) return;
    if (number == AttachedVc::number && static_cast<AttachedVc *>(record)->SourceId == NoRecord) {
      notesWithoutRecord_++;
      sequence_ = 0;
      return;
    }
    if (number == SerialStatusVc::number && isNewerHere(*static_cast<SerialStatusVc *>(record))) return;
    for (const FieldDesc *mark : marksOf(number))
      ClearField(static_cast<std::byte *>(record) + mark->offset, mark->type, mark->length);
    if (!older_.takes(number, record))
      StoreImportedRecord(number, record, {.overwrite = replaces, .sequence = sequence_});
    if (!restoringBackup) incoming_.stored(number, record);
    sequence_ = 0;
  }

  const std::vector<const FieldDesc *> &marksOf(Register number) {
    const auto [marks, isFirst] = marks_.try_emplace(number);
    if (isFirst)
      for (const auto &[of, field] : RegisterTrait::marks)
        if (of == number) marks->second.push_back(DescribeRecord(number).find(field));
    return marks->second;
  }

  // Reads the rows that define balance sheets and income statements. Each line begins with the number of its register.
  // Unless a backup is restored, the rows of the file replace all rows in that register.
  void readStatementRows() {
    std::set<Register> begun;
    while (importFile.nextRecord()) {
      Register number = nextNumber();
      if (number <= 1) number += BalRowVc::number;
      if (number < 0 || SectionName(number) != statementRows) {
        leaveOut(false, statementRows);
        continue;
      }
      if (!isOpen(MayImportRecordsOf(number), statementRows)) continue;
      if (begun.insert(number).second && !restoringBackup) DeleteAllRecords(number);
      importFile.rereadLine();
      const RecordBuffer record(number);
      TextForm(number).read(importFile, record.get());
      if (static_cast<BalRowVc *>(record.get())->SerNr != 0) store(number, record.get(), true);
    }
  }

  // ---- what was left out --------------------------------------------------------------------------------------------

  void leaveOut(bool isName, std::string_view name) {
    constexpr std::size_t most = 20; // a longer list would not help the user
    if ((isName && unknown_.size() < most) || unknown_.empty()) unknown_.emplace_back(isName ? name : "?", 0);
    if (!isName) unknown_.back().second++;
    importCounts.notRead++;
  }

  void tell() const {
    const auto leftOut = [](std::string_view name, int count) {
      TellAtImportEnd(msg::SectionsNotImported, std::string(name) + " (" + std::to_string(count) + ")");
    };
    for (const auto &[name, lines] : unknown_) leftOut(name, lines);
    for (const std::string &section : closed_) TellLeftOut(texts::ImportRights::SectionsNotAllowed, section);
    if (notesWithoutRecord_) leftOut(SectionName(AttachedVc::number), notesWithoutRecord_);
    TellCount(msg::ExistingRecordsKept, importCounts.existing);
    incoming_.tell();
    importCounts.notRead += static_cast<int>(importFile.linesWithHoles().size());
    if (endMissing_ && !userBreak) TellFileIsCut(msg::ImportFileCut);
  }

  std::set<std::string> closed_; // sections that the user has no right to import
  IncomingRecords incoming_;
  OlderSections older_{incoming_};
  std::map<Register, std::vector<const FieldDesc *>> marks_;
  // Whether the company has data already. If so, it keeps its own date and number formats, and those in the file are
  // ignored.
  const bool hasBegun_ = HasBegun();
  const bool hadStock_ = HasStock();
  std::map<std::string, m4val> unitsBefore_; // quantity of each serial number before the restore
  OwnedHandle formats_;
  bool hasRecords_ = false;
  std::int16_t dateOrder_ = formats.dateOrder;
  Str<1> decimalSeparator_ = formats.decimalSeparator;
  std::int32_t sequence_ = 0; // version number of the next record in the file: a higher one is newer; 0: unknown
  std::int32_t lastOfEmptied_ = 0;
  bool endMissing_ = false; // the file should have an end mark, but none has been read yet
  int notesWithoutRecord_ = 0;
  std::vector<std::pair<std::string, int>> unknown_; // sections that were left out, each with its count of lines
};

// Creates an empty form that has the name of the file. The contents of the file are ignored: the user designs the form
// himself. An existing form is not changed.
void ImportForm(RcVc &) {
  Record<DocVc> form;
  const FieldDesc &code = *DescribeRecord(DocVc::number).find("Code");
  Str2Field(&form->Code, code.type, code.length, importFile.name);
  InsertOrUpdateRecord(DocVc::number, form.buffer(), false);
}

} // namespace

// Whether this name has a special meaning in text files. Scripts must not use it for their registers and settings.
bool IsSectionOfTextFiles(std::string_view name) {
  constexpr std::string_view words[] = {"format",         backupBegin,  backupEnd,     statementRows,
                                        formsOfDocuments, numberSeries, versionNumber, companyNumber};
  const auto isOneOf = [name](const auto &names, auto nameOf) { return std::ranges::count(names, name, nameOf) > 0; };
  IncomingRecords incoming;
  return isOneOf(words, std::identity()) || isOneOf(passedSections, std::identity()) ||
         isOneOf(olderLayouts, &OlderLayout::name) ||
         isOneOf(olderSettings, &std::pair<std::string_view, BlockNumber>::first) || IsProjectSection(name) ||
         OlderSections(incoming).knows(name);
}

std::span<const Run> TextImports() {
  static const Run runs[] = {
      {0, [](RcVc &) { Sections().run(); }},
      {3, ImportForm},
  };
  return runs;
}
