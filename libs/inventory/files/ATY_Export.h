#pragma once
#include "app/SettingsPage.h"
#include "gui/Controller.h"
#include "inventory/files/ATY_TargetFile.h"

namespace ATY {
// Writes the listed items into a file: by code, or a line each without titles. Closes with EC_KEY_CONT when some were
// written.
class ExportControllerC : public GUI::ControllerC {
 public:
  explicit ExportControllerC(InventoryModelC*);
  void OnInitController() override;
  void OnF1Pressed() override;

 protected:
  // Hook: further lines at the end of the page. isCsv: no data file is chosen as format. Base: none.
  virtual void AddOwnLines(ABL::SettingsPageC&, const std::function<bool()>& isCsv);
  // Extra columns; the base has none.
  virtual std::vector<StringC> GetExtraTitles() const;
  virtual std::vector<StringC> GetExtraItemValues(const ODM::DbTechnicalPointRefC&) const;  // in both formats
  virtual std::vector<StringC> GetExtraCsvValues(const ODM::DbTechnicalPointRefC&) const;   // at the end of a line

 private:
  struct ContentS;
  bool Collect(ContentS&) const;
  std::vector<StringC> GetOptionalTitles() const;
  InventoryModelC& GetInventoryModel() const;
  class ExportPageC* m_page;
};
}
