#pragma once
#include "base/StringC.h"

namespace ABL::Screens {
// Words of this module that are not among the host's common ones.
enum TextT : unsigned {
  TXT_PointExists = 1,
  TXT_IdFrom,
  TXT_IdTo,
  TXT_IdPattern,
  TXT_TimeFrom,
  TXT_TimeTo,
  TXT_Radius,
  TXT_Centre,
  TXT_SortBy,
  TXT_SortIdUp,
  TXT_SortIdDown,
  TXT_SortOldest,
  TXT_SortNewest,
  TXT_Show,
  TXT_AllPoints,
  TXT_IdRange,
  TXT_IdLike,
  TXT_TimeRange,
  TXT_WithinRadius,
  TXT_WithCode,
  TXT_HighestClass,
  TXT_MaskName,
  TXT_DisplayMask,
  TXT_Annotation,
  TXT_ObjectCount,
};
inline StringC Text(TextT token) { return StringC(9001, token); }

// The host's common words.
enum HostTextT : unsigned {
  HTX_Ok = 4975,
  HTX_Continue = 4977,
  HTX_New = 5049,
  HTX_Edit = 5050,
  HTX_Delete = 5126,
  HTX_Filter = 7932,
  HTX_Store = 5124,
  HTX_Points = 5263,
  HTX_Lines = 7234,
  HTX_Map = 4030,
  HTX_General = 4566,
  HTX_Coordinates = 5122,
  HTX_Observations = 5120,
  HTX_PointId = 5457,
  HTX_Easting = 5111,
  HTX_Northing = 5110,
  HTX_Height = 5189,
  HTX_Quality3d = 5453,
  HTX_Code = 5465,
  HTX_Codes = 5800,
  HTX_None = 5053,
  HTX_ValueMissing = 5047,
};
inline StringC HostText(unsigned token) { return StringC(0, token); }
}
