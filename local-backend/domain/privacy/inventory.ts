import type { Database } from '../../core/database.ts';
import { countRows, people, readTables, rowsAbout, type Table } from './schema.ts';

const isCatalogue = ({ name, idColumns }: Table) =>
  /^(?:ccnl|cnel)_/.test(name) && !idColumns.includes('company_id');

/** The files that the rows name in a column, and those kept in a row's name. */
function countFiles(db: Database, table: Table, ids: readonly string[]): number {
  const sources = table.fileColumns.map((column) => `SELECT "${column}" AS asset FROM subject`);
  if (table.idColumns.includes('id')) {
    // Settings have their owner's id, and would count all the owner's files as theirs.
    const own = people.includes(table.name)
      ? ''
      : 'AND subject.id NOT IN (SELECT value FROM json_each(?1))';
    sources.push(
      `SELECT media_use.asset_id AS asset FROM media_use JOIN subject
       ON instr(used_by, subject.id) AND length(subject.id) > 30 ${own}`,
    );
  }
  if (sources.length === 0) return 0;
  return db.get<{ count: number }>(
    `WITH subject AS ${rowsAbout(table)} SELECT count(asset) AS count FROM (${sources.join(' UNION ')})`,
    ids,
  )!.count;
}

/** Counts only, never content, and says which tables it could not look into. */
export function takeInventory(db: Database, ids: readonly string[]) {
  const tables = readTables(db);
  const counted = tables
    .filter((table) => !isCatalogue(table))
    .map((table) => ({ table, count: countRows(db, table, ids) }));
  const examined = counted.filter(({ table, count }) => table.namesPeople || count > 0);
  return {
    domains: counted
      .filter(({ count }) => count > 0)
      .map(({ table, count }) => ({
        entity: table.name,
        count,
        file_references: countFiles(db, table, ids),
      })),
    schema_coverage: {
      basis: 'supabase_public_tables',
      total_schema_entities: tables.length,
      selected_entities: examined.map(({ table }) => table.name),
      unscanned_entities: counted
        .filter((one) => !examined.includes(one))
        .map(({ table }) => ({ entity: table.name })),
      reference_entities: tables.filter(isCatalogue).map(({ name }) => name),
    },
  };
}
