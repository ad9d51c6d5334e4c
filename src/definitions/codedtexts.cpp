#include "definitions/codedtexts.h"

#include "core/m4val.h"
#include "definitions/convert.h"
#include "definitions/language.h"
#include "definitions/needs.h"

namespace {

// Three bytes have a special meaning in a coded text. When the text is shown,
// - byte 4 and a number become the language text with this number,
// - byte 5, a field type and a value become the value as the user reads it, such as 1,000.00,
// - byte 6 and an amount become the amount in words.
constexpr char TextItem = 4, ValueItem = 5, WordsItem = 6;

class CodedText {
public:
  CodedText(std::string_view text, bool foreign) : rest_(text), foreign_(foreign) {}

  str255 inWords() {
    std::string words;
    while (!rest_.empty()) {
      const char next = rest_[0];
      rest_.remove_prefix(1);
      if (next == TextItem)
        words += GetLangText(number()).view();
      else if (next == ValueItem)
        words += value().view();
      else if (next == WordsItem)
        words += amountInWords().view();
      else
        words += next;
    }
    return words;
  }

private:
  // Reads the next value of this type. False if the text ends before, or the type has no fixed size.
  bool take(void *value, FieldType type) {
    const std::size_t size = FieldTypeSize(type);
    if (size > rest_.size()) rest_ = {};
    if (size == 0 || rest_.empty()) return false;
    std::memcpy(value, rest_.data(), size);
    rest_.remove_prefix(size);
    if (foreign_) ConvertFieldValue(type, 0, value, Way::fromForeign);
    return true;
  }
  std::int16_t number() {
    std::int16_t number = 0;
    take(&number, ftInt);
    return number;
  }
  str255 value() {
    const auto type = static_cast<FieldType>(number());
    char value[sizeof(m4val)];
    return take(value, type) ? Field2Str(value, type) : str255();
  }
  str255 amountInWords() {
    m4val amount;
    return take(&amount, ftAmount) ? AmountInWords(amount, ftAmount) : str255();
  }

  std::string_view rest_;
  bool foreign_;
};

} // namespace

str255 PackFieldValue(const void *value, FieldType type) {
  std::string item(1, ValueItem);
  item.append(reinterpret_cast<const char *>(&type), sizeof type);
  item.append(static_cast<const char *>(value), FieldTypeSize(type));
  return item;
}

str255 ExpandCodedText(std::string_view coded, bool foreign) { return CodedText(coded, foreign).inWords(); }
