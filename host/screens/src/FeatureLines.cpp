#include "Lines.h"
#include "PageBox.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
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
constexpr unsigned c_Lines = 48;
}

// Lines or areas of a job. Their list is one column, so the box's own page serves.
class FeatureBoxC : public GUI::ComboBoxDynCtrlC {
 public:
  explicit FeatureBoxC(unsigned kindMask) : m_features(kindMask) {}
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
DataManagementLineCtrlC::DataManagementLineCtrlC(ODM::DbDatabaseC* job) : DataManagementFeatureCtrlC(job, c_Lines) {}
void DataManagementFeatureCtrlC::SetDatabase(ODM::DbDatabaseC* job) { m_box->GetFeatures().SetDatabase(job); }
ODM::DbFeatureRefC DataManagementFeatureCtrlC::GetFeatureRef() const { return m_box->GetFeatures().GetFeature(); }
bool DataManagementFeatureCtrlC::SetFeatureRef(const ODM::DbFeatureRefC& feature) {
  return feature.IsValid() && m_box->SetSelectedStr(StringC(std::to_wstring(feature.GetUniqueId())), true);
}
bool DataManagementFeatureCtrlC::AssignFromMap(const GSV::ItemT& item) {
  const auto offered = m_kindMask == c_Lines ? GSV::OT_Line : GSV::OT_Area;
  ODM::DbDatabaseC* job = m_box->GetFeatures().GetDatabase();
  return job && item.GetDatabase() == job && item.GetObjectType() == offered &&
         SetFeatureRef(job->Get<ODM::DbFeatureC>(item.GetUniqueId()));
}

namespace {
constexpr int c_MaxName = 16;
enum { DLG_Edit = 1, CTRL_Name = 1, CTRL_Code = 2, CTRL_FirstAttribute = 10 };

// Name, code and the attributes of the code.
class FeatureEditPageC : public GUI::StandardDialogC {
 public:
  FeatureEditPageC(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature, const StringC& code)
      : m_feature(feature), m_codeObserver(this, &FeatureEditPageC::OnCodeChosen) {
    m_name = AddLine(*this, CTRL_Name, HostText(4706), LineT::IC_String);
    m_name->GetStringInputCtrl()->SetCharsCountMax(c_MaxName);
    m_name->GetStringInputCtrl()->SetString(feature->GetName());
    m_code = AddLine(*this, CTRL_Code, HostText(HTX_Code), LineT::IC_ComboBox, true);
    auto* codes = m_code->GetComboBoxInputCtrl();
    codes->AddItem(HostText(HTX_None), 0);
    CodesIteratorC offered(16);
    offered.SetDatabase(job);
    for (bool more = !offered.IsEmpty(); more; more = offered.Advance()) {
      codes->AddItem(offered.GetElementStr(), int(offered.GetCode().GetUniqueId()));
    }
    const auto present = QVB::ReadCodes(feature);
    if (!present.empty()) m_present = present.back();
    codes->SetSelectedStr(!code.IsEmpty() ? code : m_present ? m_present->name : HostText(HTX_None));
    ShowAttributes();
    m_codeObserver.Attach(m_code->GetSubject());
  }

  void Store() {
    m_feature->SetName(m_name->GetStringInputCtrl()->GetString());
    const auto code = GetCode();
    std::vector<ODM::DbCodeInstanceRefC> former;
    ODM::DbCodeInstanceIteratorC codes;
    m_feature->GetCodeInstances().Select(codes);
    for (bool more = codes.First(); more; more = codes.Next()) former.push_back(codes.GetCurrent());
    if (!code.IsNull()) {
      auto instance = m_feature->GetDatabase()->Add(ODM::DbCodeInstanceC(code));
      instance->SetOwner(m_feature);
      ODM::DbCodeAttributeInstanceIteratorC attributes;
      const ODM::DbCodeAttributeInstanceSortCriterionC asInCode(false, 1);
      instance->GetAttributeInstances()->Select(attributes, nullptr, &asInCode);
      bool more = attributes.First();
      for (LineT* line : m_attributes) {
        if (!more) break;
        attributes.GetCurrent()->SetValue(ReadValue(*line));
        more = attributes.Next();
      }
    }
    for (auto& old : former) {
      if (!old.IsNull()) old.Delete();
    }
  }

 private:
  ODM::DbCodeDescriptorRefC GetCode() const {
    const int id = m_code->GetComboBoxInputCtrl()->GetSelectedId();
    return id > 0 ? m_feature->GetDatabase()->Get<ODM::DbCodeDescriptorC>(uint32_t(id)) : ODM::DbCodeDescriptorRefC();
  }
  static ODM::DbVariantC ReadValue(LineT& line) {
    using VariantT = ODM::DbVariantC;
    if (line.IsEmpty()) return {};
    if (auto* number = line.GetValueInputCtrl()) {
      const bool isWhole = line.GetInputControlType() == LineT::IC_Int;
      return isWhole ? VariantT(VariantT::VT_Long, std::lround(number->GetValue()))
                     : VariantT(VariantT::VT_Real, number->GetValue());
    }
    return VariantT(line.GetStringInputCtrl()->GetString());
  }
  void OnCodeChosen(int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowAttributes();
  }
  void ShowAttributes() {
    for (LineT* line : m_attributes) DeleteCtrl(line);
    m_attributes.clear();
    const auto code = GetCode();
    if (code.IsNull()) return;
    ODM::DbCodeAttributeDescriptorIteratorC it;
    code->GetAttributeDescriptors().Select(it);
    for (bool more = it.First(); more; more = it.Next()) AddAttribute(*it.GetCurrent());
  }
  void AddAttribute(const ODM::DbCodeAttributeDescriptorC& attribute) {
    using VariantT = ODM::DbVariantC;
    const int kind = attribute.GetValueType() == VariantT::VT_Long   ? LineT::IC_Int
                     : attribute.GetValueType() == VariantT::VT_Real ? LineT::IC_Float
                                                                     : LineT::IC_String;
    const bool mayBeEmpty = !(attribute.GetStatus() & ODM::DbCodeAttributeDescriptorC::CAS_Mandatory);
    LineT* line = AddLine(*this, CTRL_FirstAttribute + int(m_attributes.size()), attribute.GetName(), kind, mayBeEmpty);
    const VariantT value = GetPresentValue(attribute);
    if (!value.IsEmpty() && line->GetValueInputCtrl()) line->GetValueInputCtrl()->SetValue(value.GetReal());
    if (!value.IsEmpty() && line->GetStringInputCtrl()) line->GetStringInputCtrl()->SetString(value.GetString());
    m_attributes.push_back(line);
  }
  ODM::DbVariantC GetPresentValue(const ODM::DbCodeAttributeDescriptorC& attribute) const {
    if (m_present && m_present->name == m_code->GetComboBoxInputCtrl()->GetSelectedStr()) {
      for (const auto& present : m_present->attributes) {
        if (present.name == attribute.GetName()) return present.value;
      }
    }
    return attribute.GetDefaultValue();
  }

  ODM::DbFeatureRefC m_feature;
  std::optional<QVB::CodeT> m_present;
  LineT *m_name, *m_code;
  std::vector<LineT*> m_attributes;
  OBS::ObserverC m_codeObserver;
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
    SetFunctionKey(GUI::FK1, HostText(HTX_Store), this);
  }
  void OnF1Pressed() override {
    if (!m_page || !Validate(*m_page)) return;
    TransactionManagerC transaction(m_job.p);
    try {
      transaction.Begin();
      m_page->Store();
      transaction.Commit();
      Close(GUI::EC_KEY_CONT);
    } catch (const ODM::DbErrorC& error) {
      transaction.HandleError(error);
    }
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
