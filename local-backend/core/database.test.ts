/*
 * Runs migrations against databases in memory, looks for migration files in a temporary folder,
 * and checks which columns `insert` and `update` write. The tests that change tables begin with a
 * family of one parent and one child, then call `migrate` again with a list that still holds the
 * first migration. Its CREATE TABLE would fail if it ran twice.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { pathToFileURL } from 'node:url';
import { describe, expect, it } from 'vitest';
import { openDatabase } from './database.ts';
import { migrate, readMigrations } from './migrations.ts';

describe('a migration', () => {
  const family = {
    name: '20-family.sql',
    sql: `CREATE TABLE parent (id TEXT PRIMARY KEY);
      CREATE TABLE child (parent_id TEXT REFERENCES parent ON DELETE CASCADE);
      INSERT INTO parent VALUES ('a'); INSERT INTO child VALUES ('a');`,
  };
  function openFamily() {
    const sqlite = new DatabaseSync(':memory:');
    migrate(sqlite, [family]);
    const size = (table: string) => sqlite.prepare(`SELECT 1 FROM ${table}`).all().length;
    return { sqlite, size };
  }

  // Dropping a parent table under enforced foreign keys would delete the child by cascade, so one
  // child must be left. The DELETE afterwards shows that the cascade works again and reaches the
  // renamed table.
  it('rebuilds a table and keeps its children', () => {
    const { sqlite, size } = openFamily();
    const sql = `CREATE TABLE next (id TEXT PRIMARY KEY, name TEXT);
      INSERT INTO next (id) SELECT id FROM parent;
      DROP TABLE parent; ALTER TABLE next RENAME TO parent;`;
    migrate(sqlite, [family, { name: '21-names.sql', sql }]);
    expect(size('child')).toBe(1);
    sqlite.exec('DELETE FROM parent');
    expect(size('child')).toBe(0);
  });

  // The child's row still names 'a' when its parent is gone. The error has to name the migration,
  // and the parent must be back.
  it('is undone when it leaves rows without their parent', () => {
    const { sqlite, size } = openFamily();
    const careless = { name: '21-purge.sql', sql: 'DELETE FROM parent' };
    expect(() => migrate(sqlite, [family, careless])).toThrow('21-purge.sql');
    expect(size('parent')).toBe(1);
  });

  // If 10 were passed over because 20 had already run, there would be no table and `size` would
  // throw.
  it('runs when it arrives after a higher number', () => {
    const { sqlite, size } = openFamily();
    migrate(sqlite, [{ name: '10-late.sql', sql: 'CREATE TABLE late (id TEXT)' }, family]);
    expect(size('late')).toBe(0);
  });

  it('is only what is named like one', () => {
    const folder = mkdtempSync(join(tmpdir(), 'quillorant-'));
    for (const name of ['01-a.sql', '01-a.sql~', '.DS_Store', 'notes.sql']) {
      writeFileSync(join(folder, name), '');
    }
    const found = readMigrations(pathToFileURL(`${folder}/`));
    // Removed before the expectation, so that a failing one leaves no folder behind.
    rmSync(folder, { recursive: true });
    expect(found.map(({ name }) => name)).toEqual(['01-a.sql']);
  });
});

// An explicit NULL would displace the default 'plain', so `kind` must be missing from both
// statements.
it('writes nothing for what is undefined, and NULL for null', () => {
  const db = openDatabase(new Uint8Array());
  db.run("CREATE TABLE thing (id TEXT, kind TEXT DEFAULT 'plain', note TEXT)");
  db.insert('thing', { id: 'a', kind: undefined, note: 'x' });
  db.update('thing', 'a', { kind: undefined, note: null });
  expect(db.get('SELECT * FROM thing')).toEqual({ id: 'a', kind: 'plain', note: null });
});
