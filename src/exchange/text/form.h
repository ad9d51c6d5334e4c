// A record in a text file: a line of fields, or several, then a line for each row.
//
//   TextForm(InvoiceVc::number).write(&invoice);
//   while (file.nextRecord()) form.read(file, &customer), ...
//
// Whatever the order of the fields, none gets lost: those that it does not name follow at the end of the line, where
// programs that do not know them no longer read.
#pragma once

#include "exchange/text/columns.h"

#include <memory>

struct RecordLayout;
class SentForm;

class TextForm {
public:
  explicit TextForm(Register number, TextOf text = TextOf::records); // as its section has them today
  TextForm(Register number, int version);                            // 0: in the order of the description

  // With the calls of output/writer.h. The last line is not ended.
  void write(const void *record) const;
  // Into an empty record. Its first line is the current one, afterwards the last one is. False: it has more rows than can
  // be stored.
  bool read(ImportReader &file, void *record) const;
  // The same, but what the text leaves out is not filled in: for the values of a search.
  bool readAsItStands(ImportReader &file, void *record) const;

private:
  struct RowForm {
    int kind;
    TextLine columns, rest;
  };

  TextForm(Register number, const RecordLayout *layout, TextOf text);
  void markOwn(TextLine &columns) const;
  RowForm rowFormOf(int kind, std::string_view columns) const;
  const RowForm &rowForm(int kind) const;
  void writeRow(const void *record, const std::byte *row) const;
  void readRow(ImportReader &file, void *record, std::byte *row) const;

  const RecordDesc &desc_;
  const RecordLayout *layout_; // null: as described
  const TextOf text_;
  std::vector<TextLine> lines_;
  TextLine rest_;
  std::vector<RowForm> rows_; // the last one serves all other kinds
  bool kindFirst_ = false;
  mutable std::shared_ptr<SentForm> sent_; // once others have sent a record
};
