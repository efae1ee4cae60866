#include "PLS_Annotations.h"

#include "PLS_Texts.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"

namespace PLS {
AnnotationsControllerC::AnnotationsControllerC(DaderModelC* model) : m_model(model) {
  constexpr std::array<unsigned, AN_Count> CAPTIONS{HOST_Annotation1, HOST_Annotation2, HOST_Annotation3,
                                                    HOST_Annotation4};
  auto dialog = std::make_unique<GUI::StandardDialogC>();
  dialog->SetTitle(Text(TXT_Annotations));
  for (int i = 0; i < AN_Count; ++i) {
    auto* line = dialog->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
    line->SetId(i + 1);
    line->SetCaption(HostText(CAPTIONS[i]));
    line->SetEmptyAllowed(true);
    m_lines[i] = line->GetStringInputCtrl();
    if (i == AN_First || i == AN_Last)
      m_lines[i]->SetCharsCountMax(30);
    else
      line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    m_lines[i]->SetString(model->GetEventAnnotation(AnnotationT(i)));
  }
  QTN_ASSERT(AddDialog(1, std::move(dialog), true));
  SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
}
AnnotationsControllerC::~AnnotationsControllerC() = default;

void AnnotationsControllerC::OnF1Pressed() {
  for (const AnnotationT index : {AN_First, AN_Last}) m_model->SetEventAnnotation(index, m_lines[index]->GetString());
  Close(GUI::EC_KEY_CONT);
}
}
