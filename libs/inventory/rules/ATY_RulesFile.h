#pragma once
#include "inventory/rules/ATY_Codelist.h"
#include "job/Database.h"

// Rules files: XML, version 1.1, in any encoding.
//
//   <CodeRules version="1.1" company="..." timeStamp="...">
//     <AttributeRules>
//       <Code>Tree
//         <CodeAttribute>Kind
//           <Display>
//             <Condition parentName="Group">
//               <parentConditionList> <parentList value="Broad-leaved"/> </parentConditionList>
//             </Condition>
//             <Filter parentName="Group" parentValue="Broad-leaved">
//               <textChoiceList> <textList value="Oak"/> </textChoiceList>
//             </Filter>
//           </Display>
//         </CodeAttribute>
//       </Code>
//     </AttributeRules>
//     <CodeMapping applicationName="Pipeline"> <Param internalName="Weld" codelistName="WLD"/> </CodeMapping>
//   </CodeRules>
//
// False from each: the user has been told why, by name.
namespace ATY {
bool ReadCodeRules(const StringC& path, CodeRulesS&);
bool WriteCodeRules(const StringC& path, const CodeRulesS&, const StringC& company);
// Do the rules fit the code list of the job? Then they are written as it is. name: of the file, for the messages.
bool CheckCodeRules(CodeRulesS&, ODM::DbDatabaseC& job, const StringC& name);
}
