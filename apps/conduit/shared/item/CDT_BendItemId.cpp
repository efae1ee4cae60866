#include "CDT_Help.h"
#include "CDT_Messages.h"
#include "app/Helpers.h"
#include "inventory/rules/ATY_Messages.h"
#include "item/CDT_Item.h"

namespace CDT {
namespace {
class BendItemIdControllerC : public GUI::ControllerC {
 public:
  BendItemIdControllerC(PipelineModelC& model, ABL::SurveyModelC& survey) : m_model(model), m_survey(&survey) {
    auto* page = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
    page->SetTitle(Text(T_CDT_BEND_ID));
    SetHelp(*page, HELP_BendId);
    page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_CDT_BEND_ID));
    m_line = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
    m_line->SetId(1);
    m_line->SetCaption(ATY::Text(ATY::P_ATY_ITEM_ID));
    m_line->GetStringInputCtrl()->SetCharsCountMax(ATY::MAX_ITEM_ID);
    SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
    SetFunctionKey(GUI::FK2, Text(K_CDT_FIND), this);
    m_onAnnotation.Attach(survey.GetAnnotationSubject());
  }
  void OnF1Pressed() override {
    const StringC id = m_line->GetStringInputCtrl()->GetString();
    if (id.IsEmpty()) {
      GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, m_line->GetCaption());
      m_line->SetFocus();
    } else if (ATY::IsValidItemId(id) ? BeginBend(id) : ATY::Warn(0, ATY::M_ATY_BAD_ITEM_ID, id)) {
      Close(GUI::EC_KEY_CONT);
    }
  }
  void OnF2Pressed() override {
    QTN_ASSERT(Run(1, [this] { return std::make_unique<ATY::FindItemControllerC>(&m_model, true); }));
  }
  void OnActiveControllerClosed(int id, int result) override {
    const auto* find = dynamic_cast<ATY::FindItemControllerC*>(GetController(id));
    if (find && result == GUI::EC_KEY_CONT) m_line->GetStringInputCtrl()->SetString(find->GetFound().itemId);
    ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
  }

 private:
  // A pipe can be bent, and a bend can be measured again. False: the user knows why, or does not want to.
  bool BeginBend(const StringC& id) const {
    const CodeMappingC& mapping = m_model.mapping;
    ATY::ItemDataS item;
    const bool isKnown = m_model.FindItem(id, item), isInJob = isKnown && item.point.IsValid();
    if (isKnown && !mapping.IsOneOf({CMI_JOINT, CMI_PUP, CMI_FIELD_BEND, CMI_MANUFACTURED_BEND}, item.code))
      return Warn(8539, M_CDT_NO_PIPE, id, item.code.IsEmpty() ? HostText(HOST_None) : item.code);
    // One code may stand for both: then a bend has got its item after its points.
    BendsC& bends = m_model.GetBends();
    const auto points = bends.GetPoints(id);
    const auto getAge = [](const PointT& point) { return point->GetAbstractPoint().GetUniqueId(); };
    const bool isBend = mapping.IsOneOf({CMI_FIELD_BEND, CMI_MANUFACTURED_BEND}, item.code) &&
                        (!mapping.IsOneOf({CMI_JOINT, CMI_PUP}, item.code) ||
                         (isInJob && !points.empty() && getAge(item.point) >= getAge(points.back())));
    if (isInJob && isBend && !Ask(8540, M_CDT_BEND_EXISTS, id)) return false;
    const bool isOneCode = mapping.Is(CMI_MANUFACTURED_BEND, mapping.GetCodelistName(CMI_FIELD_BEND));
    const bool isManufactured = isBend ? !mapping.Is(CMI_FIELD_BEND, item.code)
                                       : !isInJob && !isOneCode && Ask(8541, M_CDT_ASK_MANUFACTURED, id);
    // The program may have ended before the bend did.
    const bool isUnfinished = !(isInJob && isBend) && !points.empty();
    const bool goesOn = isUnfinished && !Ask(8545, M_CDT_ABORT_BEND, id);
    const auto deleteFormer = [&] {
      bends.DeletePoints(id);
      return true;
    };
    if (isUnfinished && !goesOn && !ABL::WriteToJob(m_model.GetDatabase(), deleteFormer)) return false;
    bends.Begin(id, isManufactured ? CMI_MANUFACTURED_BEND : CMI_FIELD_BEND, goesOn);
    return true;
  }
  void OnAnnotation(int index, int) {
    const StringC id = index == ATY::ITEM_ANNOTATION ? ATY::GetItemId(m_survey->GetAnnotation(index)) : StringC();
    if (!id.IsEmpty()) m_line->GetStringInputCtrl()->SetString(id);
  }
  PipelineModelC& m_model;
  Ptr<ABL::SurveyModelC> m_survey;
  GUI::ComboLineCtrlC* m_line;
  OBS::ObserverC m_onAnnotation{this, &BendItemIdControllerC::OnAnnotation};
};
}

std::unique_ptr<GUI::ControllerC> CreateBendItemId(PipelineModelC& model, ABL::SurveyModelC& survey) {
  return std::make_unique<BendItemIdControllerC>(model, survey);
}
}
