#include "export/dxf/EXP_DxfConverter.h"
#include "job/Filters.h"
#include "job/Transaction.h"

namespace EXP {
namespace {
constexpr const char* DIRECTION_ROLE = "AimBearing";
constexpr double ATTRIBUTE_LINE = 6;  // from one attribute value to the next, in symbol sizes

// Block of a point's class; empty: drawn as a plain point.
const char* GetClassSymbolName(int coordinateClass) {
  switch (coordinateClass) {
    case SDI::PositionC::CC_Control:
      return "Control";
    case SDI::PositionC::CC_Adjusted:
    case SDI::PositionC::CC_Averaged:
      return "Averaged";
    case SDI::PositionC::CC_Reference:
      return "Reference";
    case SDI::PositionC::CC_Measured:
      return "Measured";
    case SDI::PositionC::CC_Navigated:
    case SDI::PositionC::CC_Estimated:
      return "Navigated";
    case SDI::PositionC::CC_Null:
      return "";
  }
  QTN_REPORT("false");
  return "";
}
}

const char* AimBearingAccessorC::GetAccessorName() const { return "PersistencePointResult"; }
bool AimBearingAccessorC::GetAzimuth(double& azimuth) const {
  ODM::DbVariantC value;
  if (!ReadValue("Azimuth", value) || value.IsEmpty()) return false;
  azimuth = value.GetReal();
  return std::isfinite(azimuth);
}

// ---------------------------------------------------------------- layers and names

StringC DxfConverterC::GetPointLayerName(const std::vector<QVB::CodeT>& codes, bool withAttributes) const {
  const LayerModeT mode = m_config.GetLayerMode();
  const QVB::CodeT* code = QVB::GetCurrent(codes);
  if (!code || mode == LM_One) return L"0";
  StringC name = mode == LM_CodeGroup ? code->group : code->name;
  if (mode == LM_Description && !code->description.IsEmpty()) name += L" " + code->description;
  if ((mode == LM_Attributes || mode == LM_Description) && withAttributes) {
    for (const QVB::AttributeT& attribute : code->attributes) {
      if (attribute.hasText) name += L" " + attribute.text;
    }
  }
  return name.IsEmpty() ? StringC(L"0") : DxfFileC::EscapeName(name, DxfFileC::EN_LayerName);
}

// Readers tell blocks apart by name without looking at the case, and the symbols have theirs.
StringC DxfConverterC::AddPointBlockName(const ODM::DbTechnicalPointRefC& point, const QVB::PointNamesC& names) {
  const bool isAlone = m_config.GetPointFilter().GetPointMode() == ABL::PM_HighestClass || names.IsFirst(point);
  const StringC id = DxfFileC::EscapeName(point->GetPointId(), DxfFileC::EN_BlockName);
  const StringC withNumber = StringC::Formatted(L"%s-%u", id, point.GetUniqueId());
  StringC name = isAlone ? id : withNumber;
  const auto isNew = [this](StringC candidate) {
    candidate.MakeLower();
    return !candidate.IsEmpty() && m_usedNames.insert(candidate).second;
  };
  if (!isNew(name)) {
    name = withNumber;
    for (int i = 2; !isNew(name); ++i) name = StringC::Formatted(L"%s-%d", withNumber, i);
  }
  return m_blockNames[point.GetUniqueId()] = name;
}

// ---------------------------------------------------------------- directions

ResultT DxfConverterC::ReadDirections() {
  ODM::DbDatabaseC& job = *m_config.GetJobDataBase();
  ODM::DbTransactionC transaction(&job);
  transaction.Begin(false);
  ODM::DbPointResRolenameFilterC role(DIRECTION_ROLE);
  const ODM::DbPointResultFilterListC filter{&role};
  for (const auto& record : ODM::DbPointResultExtentC(job).Select(&filter)) {
    if (const ResultT result = CheckProgress(); result != RC_Ok) return result;
    if (record.IsNull() || record->GetTechnicalPoint().IsNull()) continue;
    AimBearingAccessorC direction;
    double azimuth;
    if (direction.Attach(record, false) && direction.GetAzimuth(azimuth))
      m_azimuths[record->GetTechnicalPoint()->GetAbstractPoint().GetUniqueId()] = azimuth;
  }
  return RC_Ok;
}

// A symbol stands upright for a point that looks north.
double DxfConverterC::GetRotation(const ODM::DbTechnicalPointRefC& point) const {
  const auto found = m_azimuths.find(point->GetAbstractPoint().GetUniqueId());
  if (found == m_azimuths.end()) return 0;
  return std::atan2(-m_axes.east * std::sin(found->second), m_axes.north * std::cos(found->second));
}

// ---------------------------------------------------------------- what is drawn of a point

bool DxfConverterC::HasPointBlocks() const {
  return std::any_of(m_config.GetLabels().begin(), m_config.GetLabels().end(), [this](const LabelDefinitionC& label) {
    return label.target == LT_PointBlock && m_config.IsKindEnabled(label.kind);
  });
}

DxfConverterC::PointT DxfConverterC::ReadPoint(const GMP::Point3DC& place, const ODM::DbTechnicalPointRefC& ref) const {
  PointT point{.ref = ref, .place = Mirror(place), .height = place.GetZ()};
  if (!IsWithHeights()) point.place.SetZ(GMP::NaN());
  const bool isCodeShown = m_config.IsKindEnabled(LK_PointCode) || m_config.IsKindEnabled(LK_Attributes);
  if (isCodeShown || m_config.GetLayerMode() != LM_One) point.codes = QVB::ReadCodes(ref);
  point.attributes.SetLayer(GetPointLayerName(point.codes));
  return point;
}

std::unique_ptr<DxfEntityC> DxfConverterC::CreateSymbol(const PointT& point, double rotation) const {
  const StringC symbol(m_config.IsPointSymbols() ? GetClassSymbolName(point.ref->GetCoordinateClass()) : "");
  if (symbol.IsEmpty()) return std::make_unique<DxfPointC>(point.place, point.attributes);
  return std::make_unique<DxfInsertC>(symbol, point.place, point.attributes, rotation);
}

DxfEntitiesT DxfConverterC::CreateLabels(const LabelDefinitionC& label, const PointT& point) const {
  DxfEntitiesT labels;
  if (!m_config.IsKindEnabled(label.kind)) return labels;
  DxfAttributesC attributes;
  attributes.SetColour(label.colour);
  attributes.SetLayer(label.target == LT_OwnLayer ? label.layerName : point.attributes.GetLayer());
  const double size = m_config.GetSymbolSize();
  const auto add = [&](const StringC& text, const StringC& tag, double right, double up, HorizontalT horizontal,
                       VerticalT vertical) {
    const GMP::VertexC place(point.place.GetX() + right * size, point.place.GetY() + up * size, point.place.GetZ());
    const DxfTextC entity(place, attributes, text, horizontal, vertical, size);
    if (label.target == LT_PointBlock && label.isAttribute)
      labels.push_back(std::make_unique<BlockAttributeC>(entity, tag));
    else
      labels.push_back(std::make_unique<DxfTextC>(entity));
  };
  const auto toDisplay = [&](double metres) {
    return StringC(DxfFileC::FormatNumber(metres * m_displayUnit, label.decimals));
  };

  switch (label.kind) {
    case LK_PointId:
      add(point.ref->GetPointId(), L"PointID", 1, 1, HJ_Left, VJ_Baseline);
      break;
    case LK_Coordinates:
      add(toDisplay(point.place.GetX()) + L";" + toDisplay(point.place.GetY()), L"Coordinates", -1, 1, HJ_Right,
          VJ_Baseline);
      break;
    case LK_Height:
      if (std::isfinite(point.height)) add(toDisplay(point.height), L"Height", -1, -1, HJ_Right, VJ_Top);
      break;
    case LK_PointCode: {
      const QVB::CodeT* code = QVB::GetCurrent(point.codes);
      StringC text = code ? code->name : StringC();
      if (code && m_config.IsCodeDescriptions() && !code->description.IsEmpty()) text += L" " + code->description;
      add(text, L"Point Code", 1, -1, HJ_Left, VJ_Top);
      break;
    }
    case LK_Attributes: {
      int line = 0;
      for (auto code = point.codes.begin(); code != point.codes.end(); ++code) {
        const bool isMeasuredAgain =
            std::any_of(code + 1, point.codes.end(), [&](const auto& later) { return later.name == code->name; });
        if (isMeasuredAgain) continue;
        for (const QVB::AttributeT& attribute : code->attributes) {
          if (!attribute.hasText) continue;
          const StringC text = m_config.IsAttributeNames() ? attribute.name + L": " + attribute.text : attribute.text;
          add(text, attribute.name, 1, -ATTRIBUTE_LINE * ++line, HJ_Left, VJ_Top);
        }
      }
      break;
    }
  }
  return labels;
}

// ---------------------------------------------------------------- writing

ResultT DxfConverterC::WritePointBlocks() {
  if (const ResultT result = ReadDirections(); result != RC_Ok) return result;
  ODM::DbDatabaseC* job = m_config.GetJobDataBase();
  const QVB::PointNamesC names(*job);
  ABL::PointListIteratorC points(job, m_config.GetPointFilter());
  ODM::DbTransactionC transaction(job);
  transaction.Begin(false);
  for (bool more = points.GetItemCount() > 0; more; more = points.Advance()) {
    if (const ResultT result = CheckProgress(); result != RC_Ok) return result;
    const ODM::DbTechnicalPointRefC ref = points.GetPointRef();
    GMP::Point3DC place;
    if (ref.IsNull() || !CommonFunctionsC::GetPoint3dFromTechPointRef(ref, place)) continue;
    const PointT point = ReadPoint(place, ref);
    BlockC block(AddPointBlockName(ref, names), point.place);
    block.Add(CreateSymbol(point, GetRotation(ref)));
    for (const LabelDefinitionC& label : m_config.GetLabels()) {
      if (label.target != LT_PointBlock) continue;
      for (auto& entity : CreateLabels(label, point)) block.Add(std::move(entity));
    }
    block.Write(*m_pFile);
  }
  return RC_Ok;
}

bool DxfConverterC::WritePoint(const GMP::Point3DC& place, const ODM::DbTechnicalPointRefC& ref) {
  PointT point = ReadPoint(place, ref);
  if (IsWithImages()) point.attributes.SetLink(m_pages.WritePointPage(ref));
  if (HasPointBlocks()) {
    const auto name = m_blockNames.find(ref.GetUniqueId());
    if (!QTN_ASSERT(name != m_blockNames.end())) return false;
    DxfInsertC insert(name->second, point.place, point.attributes);
    for (const LabelDefinitionC& label : m_config.GetLabels()) {
      if (label.target == LT_PointBlock) insert.AddAttributes(CreateLabels(label, point));
    }
    insert.Write(*m_pFile);
  } else {
    CreateSymbol(point, 0)->Write(*m_pFile);
  }
  for (const LabelDefinitionC& label : m_config.GetLabels()) {
    if (label.target == LT_PointBlock) continue;
    for (const auto& entity : CreateLabels(label, point)) entity->Write(*m_pFile);
  }
  m_config.GetDataInfo().AddPoint();
  return true;
}
}
