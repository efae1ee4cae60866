#include "export/dxf/EXP_DxfConfig.h"

#include "EXP_Texts.h"

namespace EXP {
namespace {
constexpr unsigned CONFIG_VERSION = 1, ALL_FLAGS = 0x3FF;
constexpr int ARCHIVE_KEY = 17, ANY_CLASS = 0x1FF;

constexpr struct {
  LabelKindT kind;
  TextTokenT editTitle, prompt, layerName;
  uint32_t colour;
  int16_t decimals;
} LABELS[] = {
    {LK_PointId, T_EXP_EDIT_POINTID_LABEL, P_EXP_POINTID_LABEL, V_EXP_POINTID, 0xFF0000, 0},
    {LK_Coordinates, T_EXP_EDIT_COORDINATES_LABEL, P_EXP_COORDINATES_LABEL, V_EXP_COORDINATES, 0x7FFF00, 2},
    {LK_Height, T_EXP_EDIT_HEIGHT_LABEL, P_EXP_HEIGHT_LABEL, V_EXP_HEIGHT, 0x00FFFF, 3},
    {LK_PointCode, T_EXP_EDIT_PT_CODE_LABEL, P_EXP_PT_CODE_LABEL, V_EXP_PT_CODE, 0x0000FF, 0},
    {LK_Attributes, T_EXP_EDIT_ATTRIBUTE_LABEL, P_EXP_ATTRIBUTE_LABEL, V_EXP_ATTRIBUTE, 0x0000FF, 0},
};
}

int DxfConfigSharedC::KindIndex(int kind) {
  const auto* label = std::find_if(std::begin(LABELS), std::end(LABELS), [&](auto& l) { return l.kind == kind; });
  if (label != std::end(LABELS)) return int(label - LABELS);
  QTN_REPORT("false");
  return -1;
}

DxfConfigModelC::DxfConfigModelC()
    : BaseConfigModelC(EXP_APP_ID, CONFIG_VERSION, T_EXP_DXF_APPLICATION_NAME2, ALL_FLAGS, ARCHIVE_KEY) {
  DxfConfigModelC::SetDefaults();
}

void DxfConfigModelC::SetDefaults() {
  BaseConfigModelC::SetDefaults();
  GetPointFilterSetting()->SetSort(ABL::PS_OldestFirst);
  GetPointFilterSetting()->SetClassMask(ANY_CLASS);
  static_cast<DxfConfigSharedC&>(*this) = DxfConfigSharedC();
  std::vector<LabelDefinitionC> labels;
  for (const auto& label : LABELS) {
    labels.push_back({.kind = label.kind,
                      .editTitle = Text(label.editTitle),
                      .prompt = Text(label.prompt),
                      .layerName = Text(label.layerName),
                      .colour = label.colour,
                      .decimals = label.decimals});
  }
  SetLabels(std::move(labels));
}
}
