#pragma once

namespace TBLEx {
void TurnToFace1();  // the user does not wait for it

// For an app that measures in both faces, from its start to its end: stations are set up in face I.
class FirstFaceC {
 public:
  FirstFaceC();
  void TurnBack() const;  // unless the user has begun in face II

 private:
  const bool m_beganInIt;
};
}
