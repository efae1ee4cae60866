#include "causeway/CW_Types.h"

namespace CW {
ElementIdentityC::ElementIdentityC(uint32_t id, StringlineSourceT source, ODM::DbDatabaseC* database)
    : m_id(id), m_source(source), m_database(database) {}
void ElementIdentityC::Init() { *this = ElementIdentityC(); }
bool ElementIdentityC::IsValid() const { return m_id != 0 && (m_source != SRC_DataJob || m_database); }
bool ElementIdentityC::IsValid(StringlineSourceT source) const { return m_source == source && IsValid(); }
uint32_t ElementIdentityC::GetUniqueId() const { return m_id; }
void ElementIdentityC::SetUniqueId(const uint32_t& id) { m_id = id; }
StringlineSourceT ElementIdentityC::GetSourceData() const { return m_source; }
ODM::DbDatabaseC* ElementIdentityC::GetSourceDatabase() const { return m_database.Get(); }
void ElementIdentityC::SetSourceData(StringlineSourceT source, ODM::DbDatabaseC* database) {
  m_source = source, m_database = database;
}
}
