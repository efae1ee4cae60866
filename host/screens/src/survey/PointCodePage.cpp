#include "app/Points.h"
#include "data/CodeEditor.h"
#include "screens/SurveyPages.h"

namespace ABL {
namespace {
using namespace Screens;
constexpr int ANNOTATION_COUNT = 4, MAX_ANNOTATION = 30;
enum { DLG_Code = 1, CTRL_Annotation = 1, CTRL_Code = 11 };

class CodePageDialogC : public GUI::StandardDialogC {
 public:
  explicit CodePageDialogC(ODM::DbDatabaseC* job) : Code(*this, job, ODM::DbCodeDescriptorC::POINT_CODES, CTRL_Code) {
    for (int i = 0; i < ANNOTATION_COUNT; ++i) {
      Annotations[size_t(i)] = AddLine(*this, CTRL_Annotation + i, Text(TXT_Annotation, i + 1), LineT::IC_String, true);
      Annotations[size_t(i)]->GetStringInputCtrl()->SetCharsCountMax(MAX_ANNOTATION);
    }
    Code.SetAnchor(Annotations.front());
  }
  CodeEditorC Code;
  std::array<LineT*, ANNOTATION_COUNT> Annotations;
};
}

class CodePageControllerC : public GUI::ControllerC {
 public:
  CodePageControllerC(ODM::DbDatabaseC* job, SurveyModelC* model) {
    SetModel(model);
    m_dialog = AddDialog(DLG_Code, std::make_unique<CodePageDialogC>(job));
    // They are stored unless the user changes them here.
    m_dialog->Code.Show(model ? model->GetCodeText() : L"",
                        model ? model->GetCodeValues() : m_dialog->Code.GetValues());
    for (int i = 0; model && i < ANNOTATION_COUNT; ++i)
      m_dialog->Annotations[size_t(i)]->GetStringInputCtrl()->SetString(model->GetAnnotation(i));
  }
  CodePageDialogC& Page() { return *m_dialog; }
  SurveyModelC* GetSurvey() const { return dynamic_cast<SurveyModelC*>(GetModel()); }

 private:
  CodePageDialogC* m_dialog;
};

std::unique_ptr<GUI::ControllerC> PointCodePageC::CreatePage(ODM::DbDatabaseC* job, SurveyModelC* model) {
  if (!job) return nullptr;
  auto page = std::make_unique<CodePageControllerC>(job, model);
  m_page = page.get();
  return page;
}
void PointCodePageC::SetCode(const StringC& code) {
  if (m_page) m_page->Page().Code.Propose(code);
}
void PointCodePageC::Load(const ODM::DbTechnicalPointRefC& point) {
  if (!m_page || !point.IsValid()) return;
  const auto codes = QVB::ReadCodes(point);
  if (codes.empty()) {
    m_page->Page().Code.Show({});
  } else {
    m_page->Page().Code.Show(codes.back().instance->GetCodeDescriptor()->GetName(), codes.back().attributes);
  }
  const ODM::DbTechnicalPointGenResultAccessorC annotations(point);
  for (int i = 0; i < ANNOTATION_COUNT; ++i) {
    StringC text;
    annotations.GetPointAnnotation(i, text);
    auto* input = m_page->Page().Annotations[size_t(i)]->GetStringInputCtrl();
    input->SetCharsCountMax(std::max(MAX_ANNOTATION, text.GetLength()));  // longer ones stay whole
    input->SetString(text);
  }
}
void PointCodePageC::FillValues(bool lastUsed) {
  if (m_page) m_page->Page().Code.FillValues(lastUsed);
}
bool PointCodePageC::IsChanged() const {
  if (!m_page) return false;
  const auto& lines = m_page->Page().Annotations;
  return m_page->Page().Code.IsChanged() ||
         std::any_of(lines.begin(), lines.end(), [](const LineT* line) { return line->IsChanged(); });
}
bool PointCodePageC::CheckAndStore() {
  if (!m_page) return false;
  SurveyModelC* survey = m_page->GetSurvey();
  if (!survey) return m_page->Page().ConfirmInput();
  survey->SetCode(m_page->Page().Code.GetCode());
  survey->SetCodeValues(m_page->Page().Code.GetValues());
  for (int i = 0; i < ANNOTATION_COUNT; ++i) {
    survey->SetAnnotation(i, m_page->Page().Annotations[size_t(i)]->GetStringInputCtrl()->GetString());
  }
  return m_page->Page().ConfirmInput();
}
bool PointCodePageC::Store(const ODM::DbTechnicalPointRefC& point) {
  if (!m_page || !point.IsValid()) return false;
  ODM::DbTechnicalPointGenResultAccessorC annotations;
  annotations.Attach(point);
  for (int i = 0; i < ANNOTATION_COUNT; ++i) {
    const StringC text = m_page->Page().Annotations[size_t(i)]->GetStringInputCtrl()->GetString();
    if (!text.IsEmpty()) annotations.SetPointAnnotation(i, text.c_str());
  }
  const auto code = m_page->Page().Code.GetCode();
  if (code.IsNull()) return true;
  m_page->Page().Code.KeepValues();
  return CodeHelperC::SetCode(point, code, m_page->Page().Code.GetValues());
}
}
