import { hash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import type { DatabaseSync } from 'node:sqlite';

interface Migration {
  name: string;
  sql: string;
}

/** Only `NN-name.sql` counts: an editor's backup beside it must not run as well. */
export function readMigrations(folder = new URL('../migrations/', import.meta.url)): Migration[] {
  return readdirSync(folder)
    .filter((name) => /^\d\d-[\w-]+\.sql$/.test(name))
    .sort()
    .map((name) => ({ name, sql: readFileSync(new URL(name, folder), 'utf8') }));
}

/** Runs those that have not run yet, also where a later one has. */
export function migrate(sqlite: DatabaseSync, migrations: readonly Migration[]): void {
  sqlite.exec('CREATE TABLE IF NOT EXISTS core_migration (name TEXT PRIMARY KEY, digest TEXT)');
  const rows = sqlite.prepare('SELECT name, digest FROM core_migration').all();
  const done = new Map(rows.map(({ name, digest }) => [name, digest]));
  // Dropping a table to rebuild it would delete its children. Inside a transaction this is ignored.
  sqlite.exec('PRAGMA foreign_keys = OFF');
  try {
    for (const migration of migrations) {
      const digest = hash('sha256', migration.sql);
      if (!done.has(migration.name)) apply(sqlite, migration, digest);
      else if (done.get(migration.name) !== digest) throw new OutdatedData(migration.name);
    }
  } finally {
    sqlite.exec('PRAGMA foreign_keys = ON');
  }
}

function apply(sqlite: DatabaseSync, { name, sql }: Migration, digest: string): void {
  sqlite.exec('BEGIN IMMEDIATE');
  try {
    sqlite.exec(sql);
    const orphan = sqlite.prepare('PRAGMA foreign_key_check').get();
    if (orphan) throw new Error(`rows of ${String(orphan.table)} are left without their parent`);
    sqlite.prepare('INSERT INTO core_migration VALUES (?, ?)').run(name, digest);
    sqlite.exec('COMMIT');
  } catch (cause) {
    if (sqlite.isTransaction) sqlite.exec('ROLLBACK');
    throw new Error(`The migration ${name} failed: ${String(cause)}`, { cause });
  }
}

/** The data folder was made by another version of a migration that has changed since. */
class OutdatedData extends Error {
  constructor(name: string) {
    super(`The saved demo data no longer fits this version (${name} has changed).`);
    this.name = 'OutdatedData';
  }
}
