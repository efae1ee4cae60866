#pragma once

namespace TBLEx {
// For the end of an app that measures in both faces: stations are set up in face I. The user does not wait for the
// turn.
void TurnToFirstFace();
}
