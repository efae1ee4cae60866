#include "EXP_DxfConfig.h"

#include "EXP_Texts.h"

namespace EXP {
namespace {
constexpr unsigned c_ConfigVersion = 1, c_AllFlags = 0x3FF;
constexpr int c_ArchiveKey = 17, c_OldestFirst = 3, c_AnyClass = 0x1FF;

constexpr struct {
  LabelKindT kind;
  TextTokenT editTitle, prompt, layerName;
  uint32_t colour;
  int16_t decimals;
} c_Labels[] = {
    {LK_PointId, T_EXP_EDIT_POINTID_LABEL, P_EXP_POINTID_LABEL, V_EXP_POINTID, 0xFF0000, 0},
    {LK_Coordinates, T_EXP_EDIT_COORDINATES_LABEL, P_EXP_COORDINATES_LABEL, V_EXP_COORDINATES, 0x7FFF00, 2},
    {LK_Height, T_EXP_EDIT_HEIGHT_LABEL, P_EXP_HEIGHT_LABEL, V_EXP_HEIGHT, 0x00FFFF, 3},
    {LK_PointCode, T_EXP_EDIT_PT_CODE_LABEL, P_EXP_PT_CODE_LABEL, V_EXP_PT_CODE, 0x0000FF, 0},
    {LK_Attributes, T_EXP_EDIT_ATTRIBUTE_LABEL, P_EXP_ATTRIBUTE_LABEL, V_EXP_ATTRIBUTE, 0x0000FF, 0},
};
}

int DxfConfigSharedC::KindIndex(int kind) {
  const auto* label = std::find_if(std::begin(c_Labels), std::end(c_Labels), [&](auto& l) { return l.kind == kind; });
  if (label != std::end(c_Labels)) return int(label - c_Labels);
  QTN_REPORT("false");
  return -1;
}

DxfConfigModelC::DxfConfigModelC()
    : BaseConfigModelC(EXP_APP_ID, c_ConfigVersion, T_EXP_DXF_APPLICATION_NAME2, c_AllFlags, c_ArchiveKey) {
  DxfConfigModelC::SetDefaults();
}

void DxfConfigModelC::SetDefaults() {
  BaseConfigModelC::SetDefaults();
  GetPointFilterSetting()->SetSort(c_OldestFirst);
  GetPointFilterSetting()->SetClassMask(c_AnyClass);
  static_cast<DxfConfigSharedC&>(*this) = DxfConfigSharedC();
  std::vector<LabelDefinitionC> labels;
  for (const auto& label : c_Labels) {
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
