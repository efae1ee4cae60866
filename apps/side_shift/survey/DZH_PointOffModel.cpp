#include "survey/DZH_PointOffModel.h"

namespace DZH {
using enum MeasMethodC::OffsetKindT;

void PointOffModelC::SetMeasMethod(const MeasMethodC& method) {
  m_method = method;
  if (IsOffsetOn()) return ApplyOffsets();
  RestoreOffsets();
  if (!m_config->RecordOffsetInfo) return;
  SetAnnotation(0, {});
  SetAnnotation(1, {});
}

void PointOffModelC::AddOffset(const SDI::TargetOffsetC& offset) {
  SDI::TargetOffsetC sum = GetTargetOffset();
  sum.along += offset.along - m_added.along;
  sum.right += offset.right - m_added.right;
  m_added = offset;
  SetTargetOffset(sum);
}

MeasMethodC::OffsetKindT PointOffModelC::GetKindFromStation() const {
  const auto kind = m_method.GetKind();
  if (m_config->StakeOrientation == SEEN_FromStation || (kind != OFF_Left && kind != OFF_Right)) return kind;
  return kind == OFF_Left ? OFF_Right : OFF_Left;
}

void PointOffModelC::RestoreOffsets() { AddOffset({}); }

void PointOffModelC::ApplyOffsets() {
  m_dOffsetCross = m_dOffsetLength = 0;
  if (m_config->OffsetsValuesMethod == OFFSETS_Manual) {
    m_dOffsetCross = m_config->PrismCross;
    m_dOffsetLength = m_config->PrismLength;
  } else {
    TPI::MeasConfigC config = GetMeasConfig();
    config.SetReflector(GetMeasData().GetReflectorName());  // an app in front may have chosen another one since
    const TPI::ReflectorC& reflector = config.GetReflector();
    QTN_ASSERT(
        m_config->GetReflectorOffsets(reflector.GetType(), reflector.GetName(), m_dOffsetCross, m_dOffsetLength));
  }
  switch (GetKindFromStation()) {
    case OFF_Length:
      return AddOffset({.along = m_dOffsetLength});
    case OFF_Left:
      return AddOffset({.right = -m_dOffsetCross});
    case OFF_Right:
      return AddOffset({.right = m_dOffsetCross});
    default:
      return AddOffset({});
  }
}

void PointOffModelC::WriteOffsetInfo() {
  static constexpr const wchar_t* CODES[] = {L"", L"ALL+D", L"ALL-G", L"ALL-D", L"PROLO", L"ORTHO"};
  const auto kind = GetKindFromStation();
  if (kind == OFF_None) return;
  const double value = kind == OFF_Length ? m_dOffsetLength : kind <= OFF_Right ? m_dOffsetCross : proloOrthoDistance;
  StringC text;
  text.Format(L"%0.3lf", value);
  SetAnnotation(0, CODES[kind]);
  SetAnnotation(1, text);
}
}
