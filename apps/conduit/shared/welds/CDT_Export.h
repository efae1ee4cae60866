#pragma once
#include "inventory/files/ATY_Export.h"
#include "model/CDT_Pipe.h"

namespace CDT {
// Adds where an item lies along the reference line, and to a weld what is known of the pipe ahead.
class ExportControllerC : public ATY::ExportControllerC {
 public:
  explicit ExportControllerC(PipelineModelC&);

 protected:
  void AddOwnLines(ABL::SettingsPageC&, const std::function<bool()>& isCsv) override;
  std::vector<StringC> GetExtraTitles() const override;
  std::vector<StringC> GetExtraItemValues(const PointT&) const override;
  std::vector<StringC> GetExtraCsvValues(const PointT&) const override;

 private:
  PipelineModelC& m_model;
};
}
