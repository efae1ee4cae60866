#pragma once
#include "SurveySite.h"
#include "brannlib/survey/points/ABLEx_PointEditor.h"
#include "gui/StandardDialog.h"
#include "gui/ValueText.h"

namespace ABLEx {
// An app's own points: pegs with a depth that must be given.
enum PegItemT { PEG_Id = 1, PEG_Depth = 2, PEG_Easting = 3, PEG_Northing = 4, PEG_Height = 5 };
class PegModelC : public PointEditorModelC {
 public:
  PegModelC() {
    AddItem(PEG_Id, VT_WString);
    for (const int item : {PEG_Depth, PEG_Easting, PEG_Northing, PEG_Height}) AddItem(item, VT_Real);
  }
  void Reset() override {
    PointEditorModelC::Reset();
    SetItemEmpty(PEG_Depth);
  }
  bool LoadFromPoint(const ODM::DbTechnicalPointRefC& point) override {
    ODM::DbVariantC depth;
    ODM::DbGenericResultAccessorC record;
    return !record.Attach(point, false) || !record.ReadValue("Depth", depth) || SetItemVal(PEG_Depth, depth.GetReal());
  }
};
class PegEditorC : public PointEditorControllerC {
 public:
  PegEditorC(PointCatalogueI& pegs, Ptr<PegModelC> model)
      : PointEditorControllerC(pegs, model,
                               {{PEG_Id, GUI::ComboLineCtrlC::IC_String, L"Peg", true},
                                {PEG_Depth, GUI::ComboLineCtrlC::IC_Distance, L"Depth", true},
                                {PEG_Easting, GUI::ComboLineCtrlC::IC_Distance, L"Easting", true},
                                {PEG_Northing, GUI::ComboLineCtrlC::IC_Distance, L"Northing", true},
                                {PEG_Height, GUI::ComboLineCtrlC::IC_Distance, L"Height", false}},
                               {PEG_Easting, PEG_Northing, PEG_Height}) {}

 protected:
  bool WriteRecords(const ODM::DbTechnicalPointRefC& point, bool) override {
    double depth = 0;
    GetEditorModel().GetItemVal(PEG_Depth, depth);
    ODM::DbGenericResultAccessorC record;
    return record.Attach(point) && record.StoreValue("Depth", {ODM::DbVariantC::VT_Real, depth}) && depth < 100;
  }
};
class PegsC : public PointCatalogueI {
 public:
  explicit PegsC(ODM::DbDatabaseC* job) : m_job(job) { m_filter.SetClassMask(SDI::PositionC::CCF_Control); }
  ODM::DbDatabaseC* GetDatabase() override { return m_job; }
  std::unique_ptr<ABL::PointListIteratorC> CreateIterator() override {
    return std::make_unique<ABL::PointListIteratorC>(m_job, m_filter);
  }
  ABL::DMPointFilterSettingC& GetFilter() override { return m_filter; }
  bool Reload() override { return true; }
  void DefineColumns(GUI::ListCtrlBaseC& list) override {
    list.AddCol(L"Peg", 0);
    list.AddCol(L"Height", 3);
    list.AddColSelection(0, 3);
  }
  bool FillRow(const ODM::DbTechnicalPointRefC& point, GUI::ListRowC& row) override {
    return row.SetItemText(0, point->GetPointId()) &&
           row.SetItemText(3, GUI::Value2String(point->GetPosition().GetOrd3(), 9));
  }
  std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const ODM::DbTechnicalPointRefC& point,
                                                 ABL::PointListIteratorC* rows) override {
    Ptr<PegModelC> model = new PegModelC;
    model->SetMode(mode);
    model->SetPoint(point);
    model->SetIterator(rows);
    return std::make_unique<PegEditorC>(*this, model);
  }
  std::unique_ptr<GSV::GeospatialViewDialogC> CreateMap() override {
    auto map = std::make_unique<GSV::GeospatialViewDialogC>();
    GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(*map->GetGsvCtrl(), ABL::JobHelperRefC(m_job), {});
    return map;
  }
  StringC GetDeleteQuestion(const StringC& id) const override { return L"Delete " + id + L"?"; }
  void OnChanged(int what, uint32_t) override { changes.push_back(what); }
  std::vector<int> changes;

 private:
  ODM::DbDatabaseC* m_job;
  ABL::DMPointFilterSettingC m_filter;
};
}
