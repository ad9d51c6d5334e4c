// A record in a text file: a line of fields, or several, then a line for each row.
//
//   TextForm(InvoiceVc::number).write(&invoice);
//   while (file.nextRecord()) form.read(file, &customer), ...
//
// Every field is written, also those that the layout does not name: they follow at the end of the line, where older
// programs ignore them.
#pragma once

#include "exchange/text/columns.h"

#include <memory>

struct RecordLayout;
class SentForm;

class TextForm {
public:
  explicit TextForm(Register number, TextOf text = TextOf::records); // with the columns of this program version
  // With the columns of an older program version. If `version` is 0, the columns are simply all fields, in the order in
  // which the register has them.
  TextForm(Register number, int version);

  // Writes the record into the file of the export. The caller has to end the last line.
  void write(const void *record) const;
  // Reads into `record`, which has to be empty. The reader has to be at the first line of the record, and is at its
  // last line afterwards. Returns false if the record has more rows than can be stored.
  bool read(ImportReader &file, void *record) const;
  // As `read`, but does not fill in what the text leaves out: for searches, which compare only the fields that were
  // sent.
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
  const RecordLayout *layout_; // null: the columns are all fields, in the order in which the register has them
  const TextOf text_;
  std::vector<TextLine> lines_;
  TextLine rest_;
  // The columns of each kind of row. Rows of an unknown kind use the last element.
  std::vector<RowForm> rows_;
  bool kindFirst_ = false;
  // Fills in fields that other programs leave out of their records. Created when first needed.
  mutable std::shared_ptr<SentForm> sent_;
};
