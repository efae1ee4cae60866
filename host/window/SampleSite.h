#pragma once

namespace WND {
// A small site to begin with: control points, a building, a road edge, prisms, and a total station that is set up.
// Made once; from then on the job is found again and only the site is built around it. False: the job was not made.
bool OpenSampleSite();
}
