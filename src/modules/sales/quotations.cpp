// Quotations.
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/door.h"
#include "modules/sales/saleschecks.h"
#include "registers/QTVc.h"

namespace {

void BeginQuotation(QTVc &quotation) {
  BlankAmounts(quotation);
  quotation.TransDate = Today();
  quotation.InclVAT = Settings<SalesAccBlock>().InclVAT;
  quotation.OurContact = CurrentSession().documentCode;
  TakeNumberAway(quotation);
}

// The copy is a new quotation of today, at today's exchange rate.
void CopyQuotation(QTVc &quotation) {
  TakeNumberAway(quotation);
  quotation.TransDate = Today();
  quotation.ValidDate = {};
  TakeRate(quotation);
  for (QTVc::Row &row : RowsOf(quotation)) row.SerialNr.clear();
  SetMargins(quotation);
}

int ValidateQuotation(QTVc &quotation, const QTVc *stored, Occasion) {
  WorkOutSums(quotation);
  if (const int error = CheckNumberAndDate(quotation, stored)) return error;
  if (const int error = CheckCustomer(quotation)) return error;
  if (const int error = CheckTerms(quotation)) return error;
  return CheckItemRows(quotation, ItemExists<QTVc>, SumHasItem<QTVc>, SumHasVatCode<QTVc>);
}

} // namespace

std::span<const RegisterRules> QuotationRules() {
  static const RegisterRules rules[] = {
      Rules<QTVc>{.validate = ValidateQuotation, .defaults = BeginQuotation, .resetDuplicate = CopyQuotation},
  };
  return rules;
}
