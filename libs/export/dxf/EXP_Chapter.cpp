#include "export/dxf/EXP_Chapter.h"

namespace EXP {
void ChapterListC::Add(std::unique_ptr<ChapterC> chapter) { m_vecChapter.push_back(std::move(chapter)); }

bool ChapterListC::Select(unsigned number) {
  if (number == 0 || number > Count()) return false;
  m_current = number - 1;
  return true;
}
ChapterC& ChapterListC::Current() { return *m_vecChapter.at(m_current); }

void ChapterListC::Merge() {
  m_current = 0;
  while (Count() > 1) {
    ChapterC& chapter = *m_vecChapter[1];
    chapter.Finish();
    chapter.Stream.Close();
    const StringC path = chapter.Stream.GetPath();
    m_vecChapter[0]->Stream.AppendFile(path);
    QTN_ASSERT(IO::File::Delete(path));
    m_vecChapter.erase(m_vecChapter.begin() + 1);
  }
}

ChapterListC::~ChapterListC() {
  for (const auto& chapter : m_vecChapter) {
    try {
      chapter->Stream.Close();
    } catch (const IO::IOException&) {  // the file is given up anyway
    }
    if (chapter != m_vecChapter.front()) IO::File::Delete(chapter->Stream.GetPath());
  }
}
}
