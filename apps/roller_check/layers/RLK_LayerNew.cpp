#include "layers/RLK_LayerNew.h"

#include "RLK_Texts.h"
#include "app/AppSystemInfo.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "measure/IdGenerator.h"

namespace RLK {
namespace {
constexpr int DLG_Name = 1, L_Name = 1, PREFIX_LENGTH = 13;
}

StringC ProposeLayerName(const ModelC& model, const StringC& jobName) {
  if (!model.LayerExists(jobName)) return jobName;
  StringC name = jobName.Left(PREFIX_LENGTH) + L"_01";
  while (model.LayerExists(name) && QTN_ASSERT(ABL::IdGeneratorC::Increment(name, name))) {
  }
  return name;
}

LayerNewDialogC::LayerNewDialogC(const StringC& proposal) {
  SetTitle(Text(T_RLK_CREATE_NEW_LAYER));
  AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_RLK_CREATE_NEW_LAYER_INFO));
  auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
  line->SetId(L_Name);
  line->SetCaption(Text(P_RLK_LAYER_NAME));
  line->GetStringInputCtrl()->SetString(proposal);
}
StringC LayerNewDialogC::GetName() const {
  return GetCtrlAs<GUI::ComboLineCtrlC>(L_Name)->GetStringInputCtrl()->GetString();
}

LayerNewControllerC::LayerNewControllerC(ModelC* model) : m_model(model) {
  const auto* job = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  const StringC proposal = ProposeLayerName(*model, job ? job->GetJobName() : StringC());
  m_dialog = AddDialog(DLG_Name, std::make_unique<LayerNewDialogC>(proposal));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
}

void LayerNewControllerC::OnControllerActivated() {
  SetActiveDialog(DLG_Name);
  ControllerC::OnControllerActivated();
}

void LayerNewControllerC::OnF1Pressed() {
  if (!m_dialog->ConfirmInput()) return;
  const StringC name = m_dialog->GetName();
  if (m_model->LayerExists(name))
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, RLK_APP_ID, M_RLK_LAYER_EXISTS, GUI::MessageDialogC::MBR_Ok, -1,
                     name);
  else if (m_model->CreateLayer(name))
    Close(GUI::EC_KEY_CONT);
}
}
