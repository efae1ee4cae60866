#pragma once

namespace TBLEx {
// For an app that measures in both faces, from its start to its end: stations are set up in face I.
class FirstFaceC {
 public:
  FirstFaceC();
  void TurnBack() const;  // unless the user has begun in face II. He does not wait for the turn

 private:
  const bool m_beganInIt;
};
}
