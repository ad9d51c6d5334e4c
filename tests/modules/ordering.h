// Fixture: the company of selling.h, with orders, deliveries and the invoices that are made from them.
#pragma once

#include "modules/selling.h"

#include "blocks/CostAccBlock.h"
#include "modules/sales/documentdata.h"
#include "modules/stock/door.h"
#include "registers/LocationVc.h"
#include "registers/ObjectVc.h"

class Orders : public Selling {
protected:
  Orders() {
    for (const auto rules : {QuotationRules, OrderRules, ShipmentRules, ShippedOrderRules, GoodsReceiptRules})
      AddRules(rules());
    for (const auto actions : {ShipmentActions, GoodsReceiptActions}) AddActions(actions());
    for (const auto works : {SalesFollowUps, ShipmentWorks, GoodsReceiptWorks}) AddWorks(works());
    Change<PostingBlock>([](auto &posted) { posted.PostShipment = posted.CostAtShipment = 1; });
    Change<CostAccBlock>([](auto &costs) { costs.CostAcc = "4010"; });
    Change<SalesAccBlock>([](auto &accounts) { accounts.VATCode0 = "1"; });
    Put(LocationVc{.Code = "MAIN"});
    for (const char *object : {"P1", "P2"}) Put(ObjectVc{.Code = object});
  }

  static OrderVc::Row ordered(std::string_view item, const m4val &quantity, const m4val &price = 100) {
    OrderVc::Row row;
    TakeRow(sold(item, quantity, price), row);
    return row;
  }
  static OrderVc::Row text(std::string_view words) {
    return with(ordered("", Blank, Blank), &OrderVc::Row::Spec, words);
  }
  static Record<OrderVc> orderOf(const std::vector<OrderVc::Row> &rows) {
    auto order = NewRecord<OrderVc>();
    order->CustCode = "ACME";
    for (const auto &row : rows) AddRow(*order, row);
    return order;
  }
  template <class T> static int refusal(Record<T> &record) {
    shownMessages.clear();
    return (record ? UpdateRecord(record) : InsertRecord(record)) ? shownMessages.at(0).number : 0;
  }
  template <class T> static Record<T> entered(Record<T> record) {
    EXPECT_EQ(refusal(record), 0);
    return record;
  }

  // Creates a document from another one, as a user does it. The result is empty (false) when there was nothing to
  // create.
  template <class T, class Source> static Record<T> made(CreateFrom::Kind kind, const Record<Source> &source) {
    Record<T> document;
    document.id = CreateRecordFrom(kind, source.id);
    if (document) ReadRecordById(T::number, document.id, document.buffer());
    return document;
  }
  static Record<ShipVc> shipmentOf(const Record<OrderVc> &order) {
    return made<ShipVc>(CreateFrom::deliveryFromOrder, order);
  }
  static Record<InvoiceVc> invoiceFrom(const Record<OrderVc> &order) {
    return made<InvoiceVc>(CreateFrom::invoiceFromOrder, order);
  }
  static void deliver(const Record<OrderVc> &order, const m4val &ofFirstRow) {
    auto shipment = shipmentOf(order);
    shipment.rows()[0].Qty = ofFirstRow;
    shipment->OKFlag = 1;
    entered(shipment);
  }

  static std::string figure(const m4val &value) { return Field2Str(&value, ftDec3).str(); }
  static std::vector<std::string> lines(const Record<ShipVc> &shipment) {
    std::vector<std::string> texts;
    for (const auto &row : shipment.rows())
      texts.push_back(row.ItemCode.empty()
                          ? row.Spec.str()
                          : row.ItemCode.str() + " " + figure(row.Qty) + " of " + figure(row.ToShipQty));
    return texts;
  }
  static std::vector<std::string> lines(const Record<InvoiceVc> &invoice) {
    std::vector<std::string> texts;
    for (const auto &row : invoice.rows())
      texts.push_back((row.ArtCode.empty() ? row.Spec.str() : row.ArtCode.str() + " " + figure(row.Quant)) +
                      (row.Sum.isBlank() ? "" : " for " + figure(row.Sum)));
    return texts;
  }
};
