#include "welds/CDT_Export.h"

#include "CDT_Help.h"

namespace CDT {
ExportControllerC::ExportControllerC(PipelineModelC& model) : ATY::ExportControllerC(&model), m_model(model) {}

void ExportControllerC::AddOwnLines(ABL::SettingsPageC& page, const std::function<bool()>& isCsv) {
  SetHelp(page, HELP_Export);
  page.AddCheck(Text(P_CDT_INCLUDE_CHAINAGE), m_model.includeChainage);
  const CodeMappingC& mapping = m_model.mapping;
  if (mapping.IsDefined(CMI_WELD) && mapping.IsDefined(CMI_WELD_JOINT_AHEAD) && m_model.settings.useItemId)
    page.ShowWhile(page.AddCheck(Text(P_CDT_APPEND_JOINT), m_model.appendJointAhead), isCsv);
}

std::vector<StringC> ExportControllerC::GetExtraTitles() const {
  if (!m_model.includeChainage) return {};
  return {HostText(HOST_Chainage), HostText(HOST_Offset), HostText(HOST_HeightDifference)};
}
std::vector<StringC> ExportControllerC::GetExtraItemValues(const PointT& point) const {
  if (!m_model.includeChainage) return {};
  PointResultS result;
  result.ReadAtPlace(m_model, point);
  std::vector<StringC> texts;
  for (const double value : {result.chainage, result.offset, result.heightDiff})
    texts.push_back(std::isnan(value) ? StringC() : ATY::GetLengthText(value));
  return texts;
}

std::vector<StringC> ExportControllerC::GetExtraCsvValues(const PointT& point) const {
  const CodeMappingC& mapping = m_model.mapping;
  if (!m_model.appendJointAhead || !mapping.IsDefined(CMI_WELD_JOINT_AHEAD)) return {};
  const ATY::ItemDataS weld = ATY::ReadItem(point);
  ATY::ItemDataS joint;
  if (!mapping.Is(CMI_WELD, weld.code) ||
      !m_model.FindItem(ATY::GetVariantString(weld.Get(mapping.GetCodelistName(CMI_WELD_JOINT_AHEAD))), joint))
    return {};
  std::vector<StringC> texts;
  for (const auto& attribute : ATY::GetAttributes(ATY::FindPointCode(*m_model.GetDatabase(), joint.code)))
    texts.push_back(ATY::GetVariantString(joint.Get(attribute->GetName())));
  return texts;
}
}
