#include "CDT_Messages.h"
#include "app/Helpers.h"
#include "job/Values.h"
#include "model/CDT_Pipe.h"

namespace CDT {
bool JointsC::Find(const StringC& itemId, JointC& joint) const {
  constexpr double shortest = 0.0001;
  const CodeMappingC& mapping = m_model.mapping;
  ATY::ItemDataS item;
  if (itemId.IsEmpty() || !mapping.IsDefined(CMI_JOINT_LENGTH) || !m_model.FindItem(itemId, item) ||
      !mapping.IsOneOf({CMI_JOINT, CMI_PUP}, item.code))
    return false;
  joint = {itemId, item.point, ATY::GetLength(item.Get(mapping.GetCodelistName(CMI_JOINT_LENGTH)))};
  return joint.length >= shortest;
}

// The item is not stored anew: its other values are not the last ones that the user has typed.
bool JointsC::SetValue(const PointT& point, int feature, const ODM::DbVariantC& wanted) const {
  if (!QTN_ASSERT(point.IsValid())) return false;
  const StringC itemCode = ATY::ReadItem(point).code, &name = m_model.mapping.GetCodelistName(feature);
  return ABL::WriteToJob(point->GetDatabase(), [&] {
    for (const QVB::CodeT& code : QVB::ReadCodes(point))
      for (const auto& value : code.instance->GetAttributeInstances()->Select())
        if (code.name == itemCode && value->GetDescriptor()->GetName() == name) value->SetValue(wanted);
    return true;
  });
}
bool JointsC::SetLength(const PointT& point, double length, int feature) const {
  return SetValue(point, feature, ATY::MakeLength(length));
}

bool JointsC::ProposePup(const StringC& itemId, double rest) const {
  const ConfigModelC& config = m_model.GetConfigModel();
  constexpr double rounding = 1e-6;  // a rest as long as the limit counts, also one that was typed in feet
  if (!config.PromptForPUP || !m_model.mapping.IsDefined(CMI_PUP) || !(rest >= config.PUPLengthLimit - rounding))
    return false;
  return Ask(8506, M_CDT_ASK_PUP, itemId, LengthText(rest)) && CanBePup();
}

bool JointsC::CanBePup() const {
  const CodeMappingC& mapping = m_model.mapping;
  if (!mapping.IsDefined(CMI_PUP) || !mapping.IsDefined(CMI_JOINT_LENGTH)) return false;
  const StringC &code = mapping.GetCodelistName(CMI_PUP), &length = mapping.GetCodelistName(CMI_JOINT_LENGTH);
  const auto attribute = ATY::FindAttribute(ATY::FindPointCode(*m_model.GetDatabase(), code), length);
  const bool isOne = attribute.IsValid() && attribute->GetName() == length;
  if (isOne && attribute->GetValueType() == ODM::DbVariantC::VT_Real) return true;
  return Warn(8508, M_CDT_PUP_WITHOUT_LENGTH, code, length);
}

namespace {
double GetSlope(const SDI::PositionC& from, const SDI::PositionC& to, MAT::DistanceKindT kind) {
  double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
  switch (MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, to, kind)) {
    case MAT::MAT_3DSolution:
      return slope;
    case MAT::MAT_2DSolution:
      return horizontal;
    case MAT::MAT_SamePoint:
      return std::abs(height);
    default:
      return GMP::NaN();
  }
}
}

double MeasurePipe(PipelineModelC& model, const StringC& itemId, const PointT& from, const PointT& to) {
  const MAT::DistanceKindT kind = model.GetConfigModel().WeldAdjacentJointsLengthType;
  std::vector<SDI::PositionC> way(1);
  if (!ToGrid(from, way.front())) return GMP::NaN();
  std::vector<PointT> bend = model.GetBends().GetPoints(itemId);
  std::erase_if(bend, [&](const PointT& point) { return point == from || point == to; });
  std::ranges::copy(GetPlaces(bend), std::back_inserter(way));
  SDI::PositionC end;
  if (!ToGrid(to, end)) return GMP::NaN();
  // A bend may have been measured from its other end.
  if (way.size() > 2 && GetSlope(way.front(), way.back(), kind) < GetSlope(way.front(), way[1], kind))
    std::reverse(way.begin() + 1, way.end());
  way.push_back(end);
  double length = 0;
  for (size_t i = 1; i < way.size(); ++i) length += GetSlope(way[i - 1], way[i], kind);
  return length;
}
}
