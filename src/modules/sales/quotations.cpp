// Quotations.
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/newrecords.h"
#include "modules/sales/tables.h"
#include "registers/QTVc.h"

namespace {

void BeginQuotation(QTVc &quotation) {
  BlankAmounts(quotation);
  quotation.TransDate = Today();
  quotation.InclVAT = Settings<SalesAccBlock>().InclVAT;
  quotation.OurContact = CurrentSession().documentCode;
  TakeNumberAway(quotation);
}

} // namespace

std::span<const RegisterRules> QuotationRules() {
  static const RegisterRules rules[] = {
      Rules<QTVc>{.defaults = BeginQuotation, .resetDuplicate = TakeNumberAway},
  };
  return rules;
}
