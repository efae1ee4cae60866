#include "checks/HYB_Check.h"

#include "base/Ctt.h"
#include "base/HostTexts.h"
#include "job/Features.h"

namespace HYB {
const CheckT* FindCheck(TaskT task) {
  static const std::vector<CheckT> checks = [] {
    std::vector<CheckT> all = RowsC::MakeComparisons();
    for (CheckT& check : RowsC::MakeMeasured()) all.push_back(std::move(check));
    return all;
  }();
  const auto found = std::find_if(checks.begin(), checks.end(), [task](const CheckT& c) { return c.Task == task; });
  return found == checks.end() ? nullptr : &*found;
}

StringC GetFeatureCaption(const CheckT& check) {
  return HostText(check.FeatureKinds & ODM::DbFeatureC::AREAS ? HOST_Area : HOST_Line);
}

bool IsWithin(const AppModel& model, const CheckT::VerdictT& verdict) {
  const double delta = model.GetNumber(verdict.Delta);
  return std::isnan(delta) || CTT::IsLessEqual(std::abs(delta), model.GetNumber(verdict.Tolerance));
}

double GetTenMillimetres(double) { return 0.01; }

void AddPlace(GUIEx::GModelQvbPersistence& record, const std::string& name, const Point& place, bool withHeight) {
  const auto add = [&](const char* part, double value) {
    if (!std::isnan(value)) record.AddValue((name + part).c_str(), &value);
  };
  add("_E", place.x);
  add("_N", place.y);
  if (withHeight) add("_H", place.z);
}

void AddPoint(const AppModel& model, GUIEx::GModelQvbPersistence& record, const char* field, const Column& column) {
  if (model.GetJobOf(column) == model.GetMeasJob())
    record.AddValue(field, column.GetTechPoint());
  else
    record.AddValue(field, column.Name);
}
}
