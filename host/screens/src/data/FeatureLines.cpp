#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "base/HostTexts.h"
#include "data/CodeEditor.h"
#include "data/PageBox.h"
#include "gui/ListCtrls.h"
#include "gui/TableDialog.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/Values.h"
#include "map/Values.h"
#include "screens/PointLines.h"

namespace ABL {
namespace {
using namespace Screens;
}

// Lines or areas of a job. Their list is one column, so the box's own page serves.
class FeatureBoxC : public GUI::ComboBoxDynCtrlC {
 public:
  explicit FeatureBoxC(unsigned kindMask) : m_features(kindMask) { m_features.StayWithRecord(); }
  FeatureListIteratorC& GetFeatures() { return m_features; }

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return &m_features; }

 private:
  FeatureListIteratorC m_features;
};

DataManagementFeatureCtrlC::DataManagementFeatureCtrlC(ODM::DbDatabaseC* job, unsigned kindMask)
    : m_kindMask(kindMask) {
  m_box = SetInputCtrl(std::make_unique<FeatureBoxC>(kindMask), IC_ComboBoxDyn);
  SetDatabase(job);
}
DataManagementLineCtrlC::DataManagementLineCtrlC(ODM::DbDatabaseC* job)
    : DataManagementFeatureCtrlC(job, ODM::DbFeatureC::LINES) {}
void DataManagementFeatureCtrlC::SetDatabase(ODM::DbDatabaseC* job) { m_box->GetFeatures().SetDatabase(job); }
ODM::DbFeatureRefC DataManagementFeatureCtrlC::GetFeatureRef() const {
  return m_box->IsNoneSelected() ? ODM::DbFeatureRefC() : m_box->GetFeatures().GetFeature();
}
bool DataManagementFeatureCtrlC::SetFeatureRef(const ODM::DbFeatureRefC& feature) {
  if (!feature.IsValid()) m_box->SetNoneSelected(true);
  return feature.IsValid() && m_box->SetSelectedStr(StringC(std::to_wstring(feature.GetUniqueId())), true);
}
bool DataManagementFeatureCtrlC::AssignFromMap(const GSV::ItemT& item) {
  const auto offered = m_kindMask == ODM::DbFeatureC::LINES ? GSV::OT_Line : GSV::OT_Area;
  ODM::DbDatabaseC* job = m_box->GetFeatures().GetDatabase();
  return job && item.GetDatabase() == job && item.GetObjectType() == offered &&
         SetFeatureRef(job->Get<ODM::DbFeatureC>(item.GetUniqueId()));
}

namespace {
constexpr int MAX_NAME = 16;
enum { DLG_Edit = 1, CTRL_Name = 1, CTRL_Code = 2 };

// Name, code and the attributes of the code.
class FeatureEditPageC : public GUI::StandardDialogC {
 public:
  FeatureEditPageC(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature, const StringC& code)
      : m_feature(feature),
        m_name(AddLine(*this, CTRL_Name, HostText(HOST_Name), LineT::IC_String)),
        m_code(*this, job, ODM::DbCodeDescriptorC::LINE_CODES, CTRL_Code) {
    m_name->GetStringInputCtrl()->SetCharsCountMax(MAX_NAME);
    m_name->GetStringInputCtrl()->SetString(feature->GetName());
    const auto present = QVB::ReadCodes(feature);
    if (!code.IsEmpty() || present.empty()) {
      m_code.Show(code);
    } else {
      m_code.Show(present.back().name, present.back().attributes);
    }
  }

  void Store() {
    m_feature->SetName(m_name->GetStringInputCtrl()->GetString());
    ODM::DbCodeInstanceIteratorC former;
    m_feature->GetCodeInstances().Select(former);
    if (const auto code = m_code.GetCode(); !code.IsNull()) {
      auto instance = m_feature->GetDatabase()->Add(ODM::DbCodeInstanceC(code));
      instance->SetOwner(m_feature);
      QVB::SetValues(instance, m_code.GetValues());
    }
    for (bool more = former.First(); more; more = former.Next()) {
      if (auto old = former.GetCurrent(); !old.IsNull()) old.Delete();
    }
  }

 private:
  ODM::DbFeatureRefC m_feature;
  LineT* m_name;
  CodeEditorC m_code;
};

class FeatureEditControllerC : public GUI::ControllerC {
 public:
  FeatureEditControllerC(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature, const StringC& code)
      : m_job(job), m_feature(feature), m_code(code) {}
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    if (m_page || !m_feature.IsValid()) return;
    SetTitle(m_feature->GetName());
    m_page = AddDialog(DLG_Edit, std::make_unique<FeatureEditPageC>(m_job.p, m_feature, m_code));
    SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  }
  void OnF1Pressed() override {
    if (!m_page || !m_page->ConfirmInput()) return;
    if (WriteToJob(m_job.p, [&] { return m_page->Store(), true; })) Close(GUI::EC_KEY_CONT);
  }

 private:
  Ptr<ODM::DbDatabaseC> m_job;
  ODM::DbFeatureRefC m_feature;
  StringC m_code;
  FeatureEditPageC* m_page = nullptr;
};
}

std::unique_ptr<GUI::ControllerC> FeatureEditC::Create(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature,
                                                       const StringC& code) {
  if (!job || !feature.IsValid()) return nullptr;
  return std::make_unique<FeatureEditControllerC>(job, feature, code);
}
}
