#pragma once
#include "base/Std.h"

namespace WHK {
// How the files of a survey write their numbers. The letters in them are G and D, M and F; both kinds of foot are F.
enum AngleUnitT { AU_Gon = 1, AU_Degrees = 2 /* packed: 12.3045 is 12°30'45" */ };
enum DistanceUnitT { DU_Metre = 1, DU_Foot = 2, DU_UsFoot = 3 };

struct FileUnitsS {
  AngleUnitT angle = AU_Gon;
  DistanceUnitT distance = DU_Metre;
};

double ToMetres(double value, DistanceUnitT);
double ToRadians(double value, AngleUnitT);
double FromMetres(double metres, DistanceUnitT);

// With a decimal point, whatever the user's language is.
std::string FormatNumber(double value, int decimals);
std::string FormatDistance(double metres, DistanceUnitT);  // three decimals
std::string FormatAngle(double rad, AngleUnitT);           // four decimals, within [0, one circle) after rounding too

// The foot that the user's settings mean.
DistanceUnitT GetUserFoot();
}
