#pragma once
#include "export/app/EXP_BaseModel.h"

namespace EXP {
enum LabelKindT : int { LK_PointId = 1, LK_Coordinates = 2, LK_Height = 4, LK_PointCode = 8, LK_Attributes = 16 };
enum LabelTargetT : int { LT_OwnLayer = 0, LT_PointLayer = 1, LT_PointBlock = 2 };

struct LabelDefinitionC {  // how one kind of label is written
  LabelKindT kind = LK_PointId;
  StringC editTitle, prompt;
  LabelTargetT target = LT_OwnLayer;
  StringC layerName;         // for LT_OwnLayer
  uint32_t colour = 0;       // 0xRRGGBB
  int16_t decimals = 0;      // of coordinates and heights
  bool isAttribute = false;  // in the point's block: a value that can be edited at each point, not a fixed text
};

// What a layer is called: LM_Attributes is the code with its attribute values, LM_Description has the description
// between them. A line takes its name without the counter, "Fence" of Fence_012; LM_LineNumber keeps the counter.
enum LayerModeT : int {
  LM_One = 0,
  LM_CodeGroup = 1,
  LM_Code = 2,
  LM_Attributes = 3,
  LM_Description = 4,
  LM_LineNumber = 5
};
enum LineModeT : int { LM_Segments = 0, LM_Polylines = 1 };

class DxfConfigSharedC {  // what the settings and the run have in common
 public:
  const std::vector<LabelDefinitionC>& GetLabels() const { return m_vecLabels; }
  bool IsPointSymbols() const { return m_bPointSymbols; }
  bool IsCodeDescriptions() const { return m_bCodeDescriptions; }
  bool IsAttributeNames() const { return m_bAttributeNames; }
  double GetSymbolSize() const { return m_dSymbolSize; }
  LayerModeT GetLayerMode() const { return m_eLayerMode; }
  LineModeT GetLineMode() const { return m_eLineMode; }
  int GetLabelMask() const { return m_unLabelMask; }
  void SetLabels(std::vector<LabelDefinitionC> labels) { m_vecLabels = std::move(labels); }
  void SetPointSymbols(bool on) { m_bPointSymbols = on; }
  void SetCodeDescriptions(bool on) { m_bCodeDescriptions = on; }
  void SetAttributeNames(bool on) { m_bAttributeNames = on; }
  void SetSymbolSize(double metres) { m_dSymbolSize = metres; }
  void SetLayerMode(LayerModeT mode) { m_eLayerMode = mode; }
  void SetLineMode(LineModeT mode) { m_eLineMode = mode; }
  void SetLabelMask(int kinds) { m_unLabelMask = kinds; }

  bool IsKindEnabled(int kinds) const { return (m_unLabelMask & kinds) == kinds; }  // all of them
  static int KindIndex(int kind);  // in the list of labels; -1 for what is no kind

 private:
  std::vector<LabelDefinitionC> m_vecLabels;
  bool m_bPointSymbols = false, m_bCodeDescriptions = false, m_bAttributeNames = false;
  double m_dSymbolSize = 0.1;  // half the width of a symbol, in metres; texts are three times as high
  LayerModeT m_eLayerMode = LM_One;
  LineModeT m_eLineMode = LM_Polylines;
  int m_unLabelMask = 0;
};

class DxfConfigModelC : public BaseConfigModelC, public DxfConfigSharedC {  // the settings
 public:
  DxfConfigModelC();
  void SetDefaults() override;  // no symbols, no labels; the best position of each point
  void ModifyLabelMask(int set, int clear) { SetLabelMask((GetLabelMask() | set) & ~clear); }
};

class DxfExportConfigC : public BaseConfigC, public DxfConfigSharedC {  // one run
 public:
  const ABL::DMPointFilterSettingC& GetPointFilter() const { return m_pointFilter; }
  void SetPointFilter(const ABL::DMPointFilterSettingC& filter) { m_pointFilter = filter; }

 private:
  ABL::DMPointFilterSettingC m_pointFilter;
};
}
