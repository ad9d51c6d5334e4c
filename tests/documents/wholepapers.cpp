// Prints the forms of a new company with texts as long as their fields allow. No text may be cut off or touch another
// one, because users read them on the paper and type them from there.
#include "app/wiring.h"
#include "blocks/BankFileBlock.h"
#include "blocks/CompanyBlock.h"
#include "desk/qt/qtdesktop.h"
#include "documents/forms/job.h"
#include "documents/papers.h"
#include "documents/values/documents.h"
#include "documents/values/statements.h"
#include "exchange/import/import.h"
#include "ledger/money/paymentreferences.h"
#include "registers/AssetVc.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ContractVc.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/LocationVc.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PayTermsVc.h"
#include "registers/PersPayVc.h"
#include "registers/ProdVc.h"
#include "registers/ProjectVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/WorkOrderVc.h"
#include "support/company.h"
#include "support/values.h"
#include "values/Country.h"
#include "values/InvoiceKind.h"
#include "values/PaymentReferenceKind.h"
#include "windows/needs.h"

#include <gmock/gmock.h>

#include <set>

namespace {

// ---- paper ----------------------------------------------------------------------------------------------------------

// A print job whose letters are as wide as those of a real printer. It collects the faults of its pages: texts that are
// cut off or that touch each other.
class ReadPaper final : public desk::PrintJob, public desk::Surface {
public:
  // The set belongs to the caller, not to the job. So the faults can still be read when the job is
  // gone, and several jobs can add to the same set.
  ReadPaper(std::unique_ptr<desk::PrintJob> paper, std::set<std::string> &faults)
      : paper_(std::move(paper)), faults_(faults) {}

  int dotsPerInchX() override { return paper_->dotsPerInchX(); }
  int dotsPerInchY() override { return paper_->dotsPerInchY(); }
  desk::Point printable() override { return paper_->printable(); }
  void beginPage() override { drawn_.clear(); }
  // Compares each pair of the page once. Two drawn lines may cross, because both their texts are
  // empty, but a line through a text is a fault. As the faults are a set, the same pair on a
  // second page is reported once.
  void endPage() override {
    for (std::size_t i = 0; i < drawn_.size(); i++)
      for (std::size_t j = 0; j < i; j++)
        if (meet(drawn_[i].place, drawn_[j].place) && !(drawn_[i].text + drawn_[j].text).empty())
          faults_.insert(drawn_[j].text + " touches " + drawn_[i].text);
  }
  bool finish() override { return true; }
  void cancel() override {}
  desk::Surface &page() override { return *this; }
  bool isFile() override { return false; }
  std::optional<desk::PageSetup> answer() override { return {}; }

  void text(desk::Point at, desk::Bytes text, const desk::Font &font, desk::Colour,
            std::optional<desk::Colour>) override {
    if (font.angle || text.empty()) return; // the stamp lies under everything
    // The measured width and the font height give the box of the text. A text at x = 100 that is
    // 50 dots wide ends at 150, so it is cut if its room ends at 140.
    const desk::Box place{at.x, at.y, at.x + textWidth(text, font), at.y + font.height};
    // Without a clip box, a text may use the whole printable area.
    const desk::Box room = clip_.value_or(desk::Box{0, 0, printable().x, printable().y});
    if (place.right > room.right || place.left < room.left || place.bottom > room.bottom)
      faults_.insert(std::string(text) + " is cut");
    // A text that is cut is still remembered, so that endPage() can also find what it touches.
    drawn_.push_back({place, std::string(text)});
  }
  // The widths come from the real job, because the test proves something about paper only if the
  // letters are as wide as there.
  int textWidth(desk::Bytes text, const desk::Font &font) override { return paper_->page().textWidth(text, font); }
  int textHeight(const desk::Font &font) override { return font.height; }
  void clip(std::optional<desk::Box> box) override { clip_ = box; }
  void fill(const desk::Box &box, desk::Colour colour) override {
    // A white area counts as a taken place, so a text that reaches into it is a fault. Areas of
    // other colours are ignored, and texts may lie on them.
    if (colour == desk::Colour::white) drawn_.push_back({box, "a bar code"});
  }
  void line(desk::Point from, desk::Point to, int, desk::Colour) override {
    // The box must not be empty. With the + 1, a line at y = 50 takes 50 to 51 and meets a text
    // whose box starts at 50. This needs `from` to be the left or upper end.
    drawn_.push_back({{from.x, from.y, to.x + 1, to.y + 1}, ""});
  }
  void invert(const desk::Box &) override {}
  void picture(const desk::Box &, const desk::Picture &) override {}
  void icon(int, desk::Point) override {}
  void scroll(const desk::Box &, int) override {}

private:
  struct Drawn {
    desk::Box place;
    std::string text; // empty for a drawn line
  };
  // The right and bottom edges do not belong to a box. Boxes from 0 to 10 and from 10 to 20 lie
  // side by side and do not meet.
  static bool meet(const desk::Box &a, const desk::Box &b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
  }

  std::unique_ptr<desk::PrintJob> paper_; // only used to measure texts
  std::set<std::string> &faults_;
  std::vector<Drawn> drawn_;
  std::optional<desk::Box> clip_;
};

class Printers : public desk::Printers {
public:
  explicit Printers(desk::Printers &printers) : printers_(printers) {}
  // Starts a real job with the margins of the form and wraps it, so that the printable area fits
  // the form. ReadPaper does not pass beginPage(), finish() or cancel() on to that job, and asks
  // it just for sizes and widths.
  std::unique_ptr<desk::PrintJob> start(desk::Bytes title, const desk::PageSetup &, bool,
                                        desk::Margins margins) override {
    jobs++;
    return std::make_unique<ReadPaper>(printers_.start(title, desk::PrintToFile("never.pdf"), false, margins), faults);
  }

  // Lets print() see whether a document has started a job at all.
  int jobs = 0;
  std::set<std::string> faults;

private:
  desk::Printers &printers_;
};

// ---- records --------------------------------------------------------------------------------------------------------

// A text as long as the field allows. All codes are the same, so that the records find each other.
std::string LongText(const FieldDesc &field) {
  // These fields get fixed values, where a long text would not do. They are returned as they
  // stand, without being shortened to the field, so a new value here must fit its field.
  static const std::map<std::string_view, const char *> known = {
      {"LangCode", "SV"},     {"CurncyCode", "EUR"}, {"VATCode", "1"},  {"FrVATCode", "1"},
      {"DelTerms", "DAP"},    {"DelMode", "TRUCK"},  {"PayDeal", "30"}, {"PayTerm", "30"},
      {"Form", "WORK_ORDER"}, {"AltCustCode", ""},   {"Unit", "BOX"}};
  if (const auto found = known.find(field.name); found != known.end()) return found->second;
  // A code of 20 characters fills a code field of that length exactly. Texts of medium length
  // begin with the name of their field, so that a reported fault shows which field it comes from:
  // `Phone` with 20 characters would get "Phone-5654D2123456/2".
  const std::string text = field.type == ftCode ? "YV1-MW5654D-21234567"
                           : field.length > 30  ? "NORDMARKS MASKINER OCH MEKANISKA VERKSTAD AB, INK\xD6PSAVDELNING"
                                                : field.name + "-5654D2123456/2026-0012345";
  return text.substr(0, field.length);
}

// Writes straight into the memory at the offsets of the description. So `data` must point to the
// very structure that `fields` describes.
void Fill(const std::vector<FieldDesc> &fields, void *data) {
  for (const FieldDesc &field : fields) {
    void *value = static_cast<std::byte *>(data) + field.offset;
    if (field.kind != 1) continue;
    if (IsTextType(field.type)) Str2Field(value, field.type, field.length, LongText(field));
    if (field.type == ftDate) *static_cast<tLongDate *>(value) = D(2026, 12, 31);
    // Numbers get seven digits, but a row number gets two, as a paper does not have millions of
    // rows.
    if (field.type == ftNumber) *static_cast<std::int32_t *>(value) = field.name == "RowNr" ? 12 : 1234567;
    if (field.name == "OKFlag") *static_cast<std::int16_t *>(value) = 1; // drafts of deliveries print as picking lists
    if (field.type == ftAmount) *static_cast<m4val *>(value) = "123456.78"_m;
  }
}

// Builds a filled record that is not stored yet. Registers with rows get two of them, so that a
// text which reaches down into the next row is noticed.
template <class T> Record<T> Full() {
  Record<T> record;
  Fill(DescribeRecord(T::number).fields, &*record);
  if constexpr (requires { T::rowsField; })
    for (int i = 0; i < 2; i++) {
      typename T::Row row{};
      Fill(DescribeRecord(T::number).rows->fields, &row);
      // Must follow Fill(), which may have written a large number into this field.
      if constexpr (requires { row.RowKind; }) row.RowKind = 1;
      AddRow(*record, row);
    }
  return record;
}

// Also stores the record, so that papers which refer to its code can find it.
template <class T> Record<T> Kept() {
  Record<T> record = Full<T>();
  EXPECT_TRUE(InsertRecordUnchecked(record)) << T::number;
  return record;
}

// ---- the papers -----------------------------------------------------------------------------------------------------

class WholePapers : public testing::Test {
protected:
  static void SetUpTestSuite() {
    static int count = 1;
    // Qt keeps references to the count and the arguments as long as the application lives, so they
    // are static and the name is a writable array.
    static char name[] = "test", *arguments[] = {name, nullptr};
    // Must be set before the application is created, because Qt chooses its platform then. With
    // "offscreen", no display is needed.
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    qt = desk::OpenQtDesktop(count, arguments);
  }
  static void TearDownTestSuite() { qt.reset(); }

  WholePapers() {
    JoinTables();
    currentRun = {};
    EXPECT_TRUE(ImportTextFile(SourceFile("company/DEFAULT.TXT")));
    Kept<CustVc>(), Kept<SupplierVc>(), Kept<ItemVc>(), Kept<LocationVc>(), Kept<OrderVc>(), Kept<PurchInvVc>();
    // Comes last, so that the setup still uses the screen of the company. From here on, print jobs
    // go to `printers_`.
    desktop = &onPaper_;
  }
  // `onPaper_` is destroyed before `company_`, so without this the global pointer would point to a
  // dead desktop while the company is being closed.
  ~WholePapers() override { desktop = &company_.screen.interface; }

  template <class T> void print(std::initializer_list<int> types, Record<T> record = Full<T>()) {
    for (const int type : types) print(type, [&] { return PrintDocument(type, T::number, record.buffer()); });
  }
  void print(const DocPointer &document) {
    print(document->type, [&] { return DocPrintJob(*document); });
  }

  // The other overloads end here. A document must succeed and also start a job, since one that
  // prints nothing would have no faults either. The faults are taken out of the set, so that the
  // next document starts with none and each fault is reported with its own type.
  template <class Print> void print(int type, Print print) {
    currentRun = {.Media = Medium::printer, .rn = static_cast<std::int16_t>(type)};
    const int before = printers_.jobs;
    EXPECT_TRUE(print()) << type;
    EXPECT_GT(printers_.jobs, before) << type;
    for (const std::string &fault : std::exchange(printers_.faults, {})) ADD_FAILURE() << type << ": " << fault;
  }

private:
  static inline std::shared_ptr<desk::Desktop> qt;
  // Needs `qt`, which SetUpTestSuite() has opened before the first test object is made.
  Printers printers_{qt->printers};
  Company company_;
  // Takes everything but the printers from the screen of the company. It is declared last, because
  // it refers to the two members above.
  desk::Desktop onPaper_{company_.screen.loop,
                         company_.screen.network,
                         company_.screen.machine,
                         company_.screen.windows,
                         company_.screen.menus,
                         company_.screen.dialogs,
                         printers_};
};

TEST_F(WholePapers, HaveRoomForTheLongestTexts) {
  using namespace DocType;
  const struct {
    std::int16_t country;
    const char *bankAccount, *secondAccount;
  } companies[] = {{Country::sweden, "SE45 5000 0000 0583 9825 7466 ESSESESS", "5050-1055"},
                   {Country::norway, "NO93 8601 1117 947 DNBANOKKXXX", "8601.11.17947"},
                   {Country::finland, "FI21 1234 5600 0007 85 NDEAFIHHXXX", "123456-785"},
                   {Country::estonia, "EE38 2200 2210 2014 5685 HABAEE2X", "EE38 2200 2210 2014 5685"}};
  for (const auto &[country, bankAccount, secondAccount] : companies) {
    SCOPED_TRACE(bankAccount);
    CompanyBlock company;
    // Fills all texts first. The lines below then replace those that need a believable form, such
    // as accounts and phone numbers, so the order matters.
    Fill(FindBlockDesc(CompanyBlock::number)->fields, &company);
    company.CountryCode = country, company.BankAccount = bankAccount, company.PostGiro = secondAccount;
    company.Phone = company.Fax = "+46 (0)8-123 456 78", company.OrgNr = "556000-0001";
    StoreBlock(CompanyBlock::number, &company, sizeof company);
    BankFileBlock bank{.FormatKind = PaymentReferenceKind::prefixAndNumber,
                       .RefPrefix = "9876543210",
                       .OCRForm = 1,
                       .OCRCode = "4321"};
    StoreBlock(BankFileBlock::number, &bank, sizeof bank);

    auto bill = Full<InvoiceVc>();
    bill->RefStr = PaymentReference(bill->SerNr, "10015");
    for (const int kind : {InvoiceKind::invoice, InvoiceKind::cash, InvoiceKind::credit, InvoiceKind::interest}) {
      bill->InvType = static_cast<std::int16_t>(kind);
      print({invoice, invoiceCopy}, bill);
    }
    // The loop above ends with an interest invoice, so the kind is set back before the payment
    // terms are tried.
    bill->InvType = InvoiceKind::invoice;
    for (const auto &terms : Walk<PayTermsVc>())
      for (const char *language : {"", "SV"}) {
        bill->PayDeal = terms->TermCode, bill->LangCode = language;
        print({invoice}, bill);
      }
    // Stored before the reminder is printed, whose open invoice is filled with the same numbers.
    // The result is not checked, because the next country comes here again with an invoice of the
    // same number.
    InsertRecordUnchecked(bill);
    print({reminder}, Full<OpenInvVc>());

    print<QTVc>({quotation});
    print<OrderVc>({order, orderCopy});
    print<ContractVc>({contract});
    print<ShipVc>({deliveryNote, pickingList, deliveryLabel});
    print<WorkOrderVc>({workOrder});
    print<POVc>({purchaseOrder});
    print<GoodsInVc>({goodsReceipt});
    print<StockMovVc>({stockMovement});
    print<StockOutVc>({stockIssue});
    print<ProdVc>({production});
    print<ProjectVc>({project});
    print<TimeSheetVc>({timeSheet});
    print<CashInVc>({cashIn});
    print<CashOutVc>({cashOut});
    print<PersPayVc>({personPayment});
    print<CustVc>({customer});
    const auto payment = Full<SuppPayVc>();
    for (const DocPointer &paper : SupplierPaymentDocuments(*payment)) print(paper);
    const Statement statement{.customer = *Full<CustVc>(),
                              .entries = {{.kind = InvoiceKind::invoice, .number = 1234567, .balance = 1}}};
    for (const int type : {customerStatement, paymentStatement}) print(StatementDocument(type, statement));
    print(GoodsReceiptLabel(*Full<GoodsInVc>(), 0));
  }
}

TEST_F(WholePapers, AndLabelsKeepOffTheNextOnes) {
  for (char last : {'8', '9'}) {
    auto customer = Full<CustVc>();
    auto item = Full<ItemVc>();
    auto asset = Full<AssetVc>();
    // Changes just the last of the 20 characters. So the codes keep their full length but differ
    // from each other, and each kind of label has at least two records that can lie next to each
    // other.
    for (Str<20> *code : {&customer->Code, &item->Code, &asset->Code}) *code = code->str().substr(0, 19) + last;
    InsertRecordUnchecked(customer), InsertRecordUnchecked(item), InsertRecordUnchecked(asset);
  }
  for (const int type : {DocType::customerLabels, DocType::itemLabels, DocType::assetLabels})
    for (const std::int16_t sheet : {0, 1, 2})
      print(type, [&] {
        // Prints the labels once for each of the three variants. The lambda returns true by
        // itself, so here it is the count of jobs that shows whether something was printed.
        RunBatch(type, "", [&](RcVc &spec) { spec.RepVariant = sheet; });
        return true;
      });
}

} // namespace
