// Kinds of printed documents, by the numbers of language/lists/documents.txt. The batch that prints many of a kind is run
// by the same number.
#pragma once

namespace DocType {
enum : int {
  invoice = -50,
  deliveryNote = -49,
  reminder = -48,
  order = -46,
  pickingList = -45,
  customerStatement = -44,
  paymentAdvice = -43, // has no form: a report lays it out
  supplierPayment = -42,
  paymentStatement = -41,
  deliveryCopy = -40,
  customerLabels = -39,
  quotation = -38,
  orderCopy = -37,
  invoiceCopy = -36,
  invoiceCopy2 = -35,
  invoiceCopy3 = -34,
  purchaseOrder = -33,
  stockMovement = -32,
  stockIssue = -31,
  itemLabels = -30,
  goodsReceipt = -29,
  goodsReceiptLabel = -28,
  project = -27,
  assetLabels = -26,
  customer = -25,
  deliveryLabel = -24,
  production = -23,
  timeSheet = -22,
  contract = -21,
  cashIn = -20,
  cashOut = -19,
  workOrder = -18,
  personPayment = -17,
};
}
