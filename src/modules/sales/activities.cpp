// Rules of activities (calls, meetings and tasks), work orders and contacts.
#include "core/services.h"
#include "database/records/session.h"
#include "modules/sales/door.h"
#include "registers/ActivityVc.h"
#include "registers/ContactVc.h"
#include "registers/CustVc.h"
#include "registers/DocVc.h"
#include "registers/WorkOrderVc.h"

#include <tuple>

namespace {

// ---- activities -----------------------------------------------------------------------------------------------------

str255 ClockTime(std::string_view hour, std::string_view minute) {
  return PStrPadLeft(hour, '0', 2).str() + ":" + PStrPadLeft(minute, '0', 2).str();
}

void BeginActivity(ActivityVc &activity) {
  const auto [hour, minute] = M4GetTime();
  activity.EMCode = CurrentSession().user;
  activity.TransDate = Today();
  activity.StartTime = ClockTime(std::to_string(hour), std::to_string(minute));
}

void ActivityTyped(ActivityVc &activity, const ActivityVc &, FieldRef field) {
  if (!(field == &ActivityVc::CustCode)) return;
  const auto customer = Find<CustVc>(activity.CustCode);
  if (!customer) return;
  activity.CustName = customer->Name;
  activity.CustContact = customer->Contact;
}

// Keeps an empty StartTime from a text file. If it were filled with the time of the import, a second import would add
// the activity again.
bool IsMeantBlank(const ActivityVc &, FieldRef field) { return field == &ActivityVc::StartTime; }

// Writes a time as hh:mm. The keys compare texts, so 8:30, 8.30, 830 or 8 would be sorted after 14:00. A text that is
// no time stays as it was typed.
void CompleteTime(ActivityVc &activity) {
  TextReader typed(activity.StartTime);
  std::string_view hour = typed.digits();
  const std::string_view between = typed.nonDigits();
  std::string_view minute = typed.digits();
  if (between.empty() && hour.size() > 2) minute = hour.substr(hour.size() - 2), hour.remove_suffix(2);
  const bool hasMinutes = (between.empty() || between == ":" || between == ".") && minute.size() == 2 && minute < "60";
  const bool isHour = between.empty() && minute.empty();
  if (typed.atEnd() && (hour.size() == 1 || hour.size() == 2) && (isHour || hasMinutes))
    activity.StartTime = ClockTime(hour, minute);
}

// CompleteTime() changes 8:30 to 08:30. Otherwise a stored activity with 08:30 would not be found.
bool IsActivityTaken(ActivityVc &activity) {
  CompleteTime(activity);
  return RecordExists(ActivityVc::number, &activity);
}
// Returns false if the activity is already stored, but with its time as 08:30 instead of 8:30. It must not be imported
// twice.
bool IsOtherActivity(const ActivityVc &activity) {
  ActivityVc completed = activity;
  CompleteTime(completed);
  return completed.StartTime == activity.StartTime || !RecordExists(ActivityVc::number, &completed);
}
int ValidateActivity(ActivityVc &activity, const ActivityVc *, Occasion) {
  CompleteTime(activity);
  return 0;
}

ActionResult MarkDone(ActivityVc &activity, Recid) {
  return std::exchange(activity.Done, 1) ? ActionResult::done : ActionResult::changed;
}

// ---- work orders ----------------------------------------------------------------------------------------------------

// A work order cannot be printed without a form.
void TakeForm(WorkOrderVc &work) {
  constexpr const char *usual = "WORK_ORDER";
  if (work.Form.empty() && Exists<DocVc>(usual)) work.Form = usual;
}

void BeginWorkOrder(WorkOrderVc &work) {
  work.OrderNr = -1;
  TakeForm(work);
}

// ---- contacts -------------------------------------------------------------------------------------------------------

// When the user types another customer, the contact gets the address of that customer, unless the user has changed a
// line of the old address.
void ContactTyped(ContactVc &contact, const ContactVc &before, FieldRef) {
  const auto customer = Find<CustVc>(contact.CustCode), old = Find<CustVc>(before.CustCode);
  const auto address = [](auto &of) { return std::tie(of.Addr1, of.Addr2, of.Addr3); };
  contact.CustName = customer->Name;
  if (address(contact) == address(*old)) address(contact) = address(*customer);
  if (contact.Phone == old->Phone) contact.Phone = customer->Phone;
  if (contact.Fax == old->Fax) contact.Fax = customer->Fax;
}

} // namespace

std::span<const RegisterRules> ActivityRules() {
  static const RegisterRules rules[] = {
      Rules<ActivityVc>{
          .taken = IsActivityTaken,
          .validate = ValidateActivity,
          .defaults = BeginActivity,
          .typed = ActivityTyped,
          .typedFields = {&ActivityVc::CustCode, &ActivityVc::StartTime},
          .meantBlank = IsMeantBlank,
          .mayImport = IsOtherActivity,
          .prepareImport = CompleteTime,
      },
      Rules<ContactVc>{.typed = ContactTyped, .typedFields = {&ContactVc::CustCode}},
      Rules<WorkOrderVc>{.beforeInsert = TakeForm,
                         .defaults = BeginWorkOrder,
                         .resetDuplicate = [](WorkOrderVc &work) { work.SerNr = -1; },
                         .completeImport = TakeForm},
  };
  return rules;
}

std::span<const RecordAction> ActivityActions() {
  static const RecordAction actions[] = {Action<ActivityVc>{.number = RecordActions::finishActivity, .run = MarkDone}};
  return actions;
}
