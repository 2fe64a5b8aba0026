import type { Database } from '../../core/database.ts';

/*
 * Where a person's data lie is read from the database's own catalogue, so a new feature's tables
 * are found without anybody listing them. Ids are unique across tables: a row is about somebody when
 * one of its id columns holds theirs.
 */

export interface Table {
  name: string;
  /** `id` and every `…_id`. */
  idColumns: string[];
  fileColumns: string[];
  /** False where a row can reach a person only through another table, which is not followed. */
  namesPeople: boolean;
}

export const people = ['auth_account', 'worker', 'company'];

export function readTables(db: Database): Table[] {
  const names = db.all<{ name: string }>(
    `SELECT name FROM pragma_table_list
     WHERE schema = 'main' AND type = 'table' AND name NOT LIKE 'sqlite%' ORDER BY name`,
  );
  return names.map(({ name }) => describe(db, name));
}

function describe(db: Database, name: string): Table {
  const columns = db.all<{ name: string; parent: string | null }>(
    `SELECT name, (SELECT "table" FROM pragma_foreign_key_list(?1) WHERE "from" = name) AS parent
     FROM pragma_table_info(?1) WHERE name = 'id' OR name GLOB '*_id'`,
    name,
  );
  type Column = (typeof columns)[number];
  const isFile = (column: Column) =>
    column.parent === 'media_asset' || column.name.endsWith('asset_id');
  const mayNamePerson = (column: Column) =>
    column.parent ? people.includes(column.parent) : column.name !== 'id' && !isFile(column);
  return {
    name,
    idColumns: columns.map((column) => column.name),
    fileColumns: columns.filter(isFile).map((column) => column.name),
    namesPeople: people.includes(name) || columns.some(mayNamePerson),
  };
}

/** For `FROM`; the ids are the first value, as a list. Names come from the catalogue alone. */
export const rowsAbout = ({ name, idColumns }: Pick<Table, 'name' | 'idColumns'>) =>
  `(SELECT * FROM "${name}" WHERE ${
    idColumns.map((column) => `"${column}" IN (SELECT value FROM json_each(?1))`).join(' OR ') ||
    '?1 IS NULL'
  })`;

export const countRows = (db: Database, table: Table, ids: readonly string[]) =>
  db.get<{ count: number }>(`SELECT count(*) AS count FROM ${rowsAbout(table)}`, ids)!.count;
