#pragma once
#include "gtk/GTK_RowDataListIterator.h"
#include "model/KNM_StakedPoint.h"

namespace KNM {
// What the cut sheet can say of a staked point. Stored definitions hold the numbers.
enum ColumnT {
  COL_None = 0,
  COL_DesignPointId = 1,
  COL_DesignCode = 2,
  COL_DesignCodeDescription = 3,
  COL_DesignEasting = 4,
  COL_DesignNorthing = 5,
  COL_DesignHeight = 6,
  COL_DesignChainage = 7,
  COL_DesignOffset = 8,
  COL_HeightOffset = 9,
  COL_DesignSlope = 10,
  COL_HeightSource = 11,
  COL_PointId = 12,
  COL_Date = 13,
  COL_Time = 14,
  COL_Code = 15,
  COL_CodeDescription = 16,
  COL_Easting = 17,
  COL_Northing = 18,
  COL_Height = 19,
  COL_Chainage = 20,
  COL_Offset = 21,
  COL_Quality1D = 22,
  COL_Quality2D = 23,
  COL_Quality3D = 24,
  COL_CutFill = 25,
  COL_Cut = 26,
  COL_Fill = 27,
  COL_Distance = 28,
  COL_EastingDifference = 29,
  COL_NorthingDifference = 30,
  COL_ChainageDifference = 31,
  COL_OffsetDifference = 32,
  COL_TargetHeight = 33,
  COL_Description = 34,
  COL_Azimuth = 35,
  COL_AzimuthDistance = 36,
  COL_Line = 37,
  COL_COUNT
};

KNM_API StringC GetColumnTitle(int column);
// forFile: without units, and cut and fill as C and F.
KNM_API StringC GetColumnText(const StakedPointS&, int column, bool forFile);

// The points that this app has staked in a job, in the order in which they were stored. What belongs to one is read
// when somebody asks for it: a long list opens at once.
class KNM_API StakedPointsC : public GTK::RowDataListIteratorC {
 public:
  explicit StakedPointsC(ODM::DbDatabaseC* job);
  const StakedPointS* GetPoint() const;  // the current one; null: there is none
  const StakedPointS& GetPoint(size_t) const;
  ODM::DbTechnicalPointRefC GetRecord(size_t) const;

 protected:
  void Fill() override;
  StringC GetRowStr(const GTK::RowDataC&) const override;
  StringC GetRowUniqueStr(const GTK::RowDataC&) const override;  // of the point's record

 private:
  struct RowS;
  ODM::DbDatabaseC* m_job;
};
}
