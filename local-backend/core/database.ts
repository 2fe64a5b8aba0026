import { createHash } from 'node:crypto';
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import { readFileSync, readdirSync } from 'node:fs';

export type Value = string | number | boolean | null | undefined | object;
export type Row = Record<string, unknown>;

/** Small words over `node:sqlite`. Values are always bound; records and lists are kept as JSON. */
export interface Database {
  all<T = Row>(sql: string, ...values: Value[]): T[];
  get<T = Row>(sql: string, ...values: Value[]): T | undefined;
  /** How many rows changed. */
  run(sql: string, ...values: Value[]): number;
  insert(table: string, row: Record<string, Value>): void;
  update(table: string, id: string, change: Record<string, Value>): void;
  transaction<T>(work: () => T): T;
  /** Everything in one buffer, from which `openDatabase` makes a copy within a millisecond. */
  copy(): Uint8Array;
  close(): void;
}

const migrations = new URL('../migrations/', import.meta.url);

function bindable(value: Value): SQLInputValue {
  if (value === undefined || value === null) return null;
  if (typeof value === 'boolean') return value ? 1 : 0;
  if (typeof value !== 'object' || ArrayBuffer.isView(value)) return value as SQLInputValue;
  return JSON.stringify(value);
}

function named(name: string): string {
  if (!/^[a-z][a-z0-9_]*$/.test(name)) throw new Error(`not a column or table: ${name}`);
  return `"${name}"`;
}

export function openDatabase(source: string | Uint8Array): Database {
  const inMemory = typeof source !== 'string';
  const sqlite = new DatabaseSync(inMemory ? ':memory:' : source);
  if (inMemory && source.length > 0) sqlite.deserialize(source);
  sqlite.exec('PRAGMA foreign_keys = ON; PRAGMA busy_timeout = 5000;');
  if (!inMemory) sqlite.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;');

  const statements = new Map<string, StatementSync>();
  const prepared = (sql: string) => {
    let statement = statements.get(sql);
    if (!statement) {
      statement = sqlite.prepare(sql);
      statements.set(sql, statement);
    }
    return statement;
  };
  const run = (sql: string, ...values: Value[]) =>
    Number(prepared(sql).run(...values.map(bindable)).changes);

  const db: Database = {
    all: <T>(sql: string, ...values: Value[]) => prepared(sql).all(...values.map(bindable)) as T[],
    get: <T>(sql: string, ...values: Value[]) =>
      prepared(sql).get(...values.map(bindable)) as T | undefined,
    run,
    insert(table, row) {
      const names = Object.keys(row);
      const places = names.map(() => '?').join(', ');
      run(
        `INSERT INTO ${named(table)} (${names.map(named).join(', ')}) VALUES (${places})`,
        ...Object.values(row),
      );
    },
    update(table, id, change) {
      const pairs = Object.keys(change).map((name) => `${named(name)} = ?`);
      run(
        `UPDATE ${named(table)} SET ${pairs.join(', ')} WHERE id = ?`,
        ...Object.values(change),
        id,
      );
    },
    transaction(work) {
      if (sqlite.isTransaction) return work();
      sqlite.exec('BEGIN IMMEDIATE');
      try {
        const result = work();
        sqlite.exec('COMMIT');
        return result;
      } catch (error) {
        if (sqlite.isTransaction) sqlite.exec('ROLLBACK');
        throw error;
      }
    },
    copy: () => sqlite.serialize(),
    close: () => sqlite.close(),
  };
  migrate(db, sqlite);
  return db;
}

/** Each file of `migrations/` runs once, in the order of the names. */
function migrate(db: Database, sqlite: DatabaseSync): void {
  sqlite.exec('CREATE TABLE IF NOT EXISTS core_migration (name TEXT PRIMARY KEY, digest TEXT)');
  const done = new Map(
    db
      .all<{ name: string; digest: string }>('SELECT name, digest FROM core_migration')
      .map((row) => [row.name, row.digest]),
  );
  for (const name of readdirSync(migrations).sort()) {
    const sql = readFileSync(new URL(name, migrations), 'utf8');
    const digest = createHash('sha256').update(sql).digest('hex');
    if (done.get(name) === digest) continue;
    if (done.has(name)) throw new OutdatedData(name);
    db.transaction(() => {
      sqlite.exec(sql);
      db.insert('core_migration', { name, digest });
    });
  }
}

/** The data folder was made by another version of a migration that has changed since. */
export class OutdatedData extends Error {
  constructor(name: string) {
    super(`The saved demo data no longer fits this version (${name} has changed).`);
    this.name = 'OutdatedData';
  }
}
