// Prints labels: sheets with a label for each customer, item or asset, and single labels, which are printed several
// times.
#include "texts/Labels.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/records/askedbyname.h"
#include "database/records/session.h"
#include "documents/batches/asked.h"
#include "documents/door.h"
#include "documents/forms/job.h"
#include "documents/values/documents.h"
#include "lists/documents.h"
#include "output/codelists.h"
#include "output/runs.h"
#include "registers/AssetVc.h"
#include "registers/ContactVc.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemVc.h"
#include "registers/ShipVc.h"
#include "values/ItemLabelSheet.h"
#include "values/LabelSheet.h"

namespace {

// ---- sheets ---------------------------------------------------------------------------------------------------------

// Labels on A4 paper: columns, rows, and the distances to the next label in points, to the right and down. Three
// columns are narrower than the paper, as many printers do not reach its right edge.
constexpr LabelGrid oneLabel, twoByEight{2, 8, 313, 103}, threeByEight{3, 8, 195, 103};

LabelGrid SheetAsked(const RcVc &spec) {
  return spec.RepVariant == LabelSheet::threeByEight ? threeByEight : twoByEight;
}

LabelGrid ItemSheetAsked(const RcVc &spec) {
  switch (spec.RepVariant) {
  case ItemLabelSheet::twoByEight: return twoByEight;
  case ItemLabelSheet::threeByEight: return threeByEight;
  default: return oneLabel;
  }
}

class Sheets {
public:
  explicit Sheets(const LabelGrid &grid) : grid_(grid) {}

  // Adds a label to the sheet, and prints the sheet when it is full. Returns false if printing fails.
  bool add(DocPointer label) {
    labels_.push_back(std::move(label));
    return labels_.size() < grid_.cells() || print();
  }

  // Prints the labels added so far.
  bool print() {
    const std::vector<DocPointer> labels = std::exchange(labels_, {});
    if (labels.empty()) return true;
    DocValues sheet;
    sheet.type = labels[0]->type, sheet.title = labels[0]->title, sheet.form = labels[0]->form;
    sheet.grid = grid_;
    for (const DocPointer &label : labels) sheet.labels.push_back(label.get());
    return DocPrintJob(sheet);
  }

private:
  const LabelGrid grid_;
  std::vector<DocPointer> labels_;
};

bool IsOfGroup(std::string_view group, std::string_view asked) {
  return asked.empty() || PStrCompare(group, asked) == 0;
}

template <class T, class Add> void FillSheets(const RcVc &spec, const LabelGrid &grid, Add add) {
  Sheets sheets(grid);
  const auto fill = [&](auto records, auto isAsked) {
    for (auto &record : std::move(records).breakable())
      if (isAsked(*record) && !add(sheets, *record)) return;
    sheets.print();
  };
  if constexpr (requires { T::By::Name; })
    if (spec.Opt2 == 1)
      return fill(Walk(T::By::Name),
                  [asked = AskedByName<T>(spec.SelText1)](const T &record) { return asked(record); });
  fill(Walk<T>().within(SplitRange(spec.SelText1)), [](const T &) { return true; });
}

CustVc AtContact(CustVc customer, const ContactVc &contact) {
  customer.Name = contact.CustName, customer.Contact = contact.Contact;
  customer.Addr1 = contact.Addr1, customer.Addr2 = contact.Addr2, customer.Addr3 = contact.Addr3;
  customer.Phone = contact.Phone, customer.Fax = contact.Fax;
  return customer;
}

void BatchPrintCustomerLabels(const RcVc &spec) {
  const CodeList classes = ParseCodeList(spec.SelText7);
  const bool withContacts = spec.Opt3;
  FillSheets<CustVc>(spec, SheetAsked(spec), [&](Sheets &sheets, const CustVc &customer) {
    if (!IsOfGroup(customer.CustCat, spec.SelText3) || !CodeListContainsAll(classes, customer.Classes)) return true;
    if (!sheets.add(CustomerLabel(DocType::customerLabels, customer))) return false;
    if (withContacts)
      for (auto &contact : Walk<ContactVc>(customer.Code))
        if (!sheets.add(CustomerLabel(DocType::customerLabels, AtContact(customer, *contact)))) return false;
    return true;
  });
}

void BatchPrintItemDocs(const RcVc &spec) {
  FillSheets<ItemVc>(spec, ItemSheetAsked(spec), [&](Sheets &sheets, const ItemVc &item) {
    return !IsOfGroup(item.Group, spec.SelText2) || sheets.add(ItemLabel(item));
  });
}

void BatchPrintLabelSheet(const RcVc &spec) {
  FillSheets<AssetVc>(spec, SheetAsked(spec), [&](Sheets &sheets, const AssetVc &asset) {
    return !IsOfGroup(asset.ATClass, spec.SelText3) || sheets.add(AssetLabel(asset));
  });
}

// ---- single labels --------------------------------------------------------------------------------------------------

// Called for each label: `times` says how often to print the label, and `make` creates it. Returns false to stop.
using Label = std::function<bool(int times, const std::function<DocPointer()> &make)>;

// Asks the user before more than 1000 labels are printed. A goods receipt prints a label for each unit, and small parts
// are received by the thousand. A server cannot ask the user of its client, so it refuses.
bool WantsSoMany(std::int64_t count) {
  constexpr std::int64_t many = 1000;
  if (count <= many) return true;
  if (ServingClient()) return FailRun(texts::Labels::TooManyLabels, std::to_string(count)), false;
  const std::string question = GetLangText(texts::Labels::PrintSoManyLabels).str() + std::to_string(count);
  // If the user does not answer Yes, this counts as if he had pressed Esc. Otherwise he would get a message that there
  // were no labels.
  userBreak = M4AskYesNoCancel(question) != desk::Answer::yes;
  return !userBreak;
}

// Calls `walk` twice: first to count the labels, then to print them.
void PrintLabels(const std::function<void(const Label &)> &walk) {
  std::int64_t count = 0;
  walk([&](int times, const auto &) { return count += std::max(times, 0), true; });
  if (userBreak || !WantsSoMany(count)) return;
  walk([](int times, const auto &make) {
    const DocPointer label = make();
    for (int i = 0; i < times; i++)
      if (!DocPrintJob(*label)) return false;
    return true;
  });
}

int Whole(const m4val &quantity) { return M4ValToInt(M4ValRound(quantity, 0)); }

void BatchPrintCustomerDocs(const RcVc &spec) {
  constexpr int mostCopies = 1000;
  if (spec.SerFrom > mostCopies) return FailRun(texts::Labels::TooManyCopies, std::to_string(mostCopies));
  PrintLabels([&](const Label &label) {
    for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1)).breakable())
      if (!label(spec.SerFrom, [&] { return CustomerLabel(DocType::customer, *customer); })) return;
  });
}

void BatchPrintReceiptLabels(const RcVc &spec) {
  PrintLabels([&](const Label &label) {
    for (auto &receipt : Walk<GoodsInVc>().within(ParseIntRange(spec.SelText1)).breakable())
      for (int i = 0; i < std::ssize(receipt.rows()); i++) {
        const GoodsInVc::Row &row = receipt.rows()[i];
        if (!row.ItemCode.empty() && !label(Whole(row.Qty), [&] { return GoodsReceiptLabel(*receipt, i); })) return;
      }
  });
}

void BatchPrintDeliveryLabels(const RcVc &spec) {
  PrintLabels([&](const Label &label) {
    for (auto &shipment : Walk<ShipVc>().within(ParseIntRange(spec.SelText1)).breakable())
      if (!label(std::max(Whole(shipment->Labels), 1),
                 [&] { return DeliveryDocument(DocType::deliveryLabel, *shipment); }))
        return;
  });
}

} // namespace

std::span<const Run> LabelBatches() {
  static const Run runs[] = {
      {.number = DocType::customerLabels,
       .body = BatchPrintCustomerLabels,
       .propose = [](RcVc &spec) { spec.RepVariant = spec.Opt2 = 1; }},
      {.number = DocType::itemLabels, .body = BatchPrintItemDocs, .propose = [](RcVc &spec) { spec.RepVariant = 2; }},
      {.number = DocType::assetLabels,
       .body = BatchPrintLabelSheet,
       .propose = [](RcVc &spec) { spec.RepVariant = 1; }},
      {.number = DocType::customer, .body = BatchPrintCustomerDocs, .propose = [](RcVc &spec) { spec.SerFrom = 1; }},
      {.number = DocType::goodsReceiptLabel, .body = BatchPrintReceiptLabels, .check = NamesNumbers},
      {.number = DocType::deliveryLabel, .body = BatchPrintDeliveryLabels, .check = NamesNumbers},
  };
  return runs;
}
