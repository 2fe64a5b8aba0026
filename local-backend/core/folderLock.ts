import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/**
 * Two servers over one folder would undo each other's work. The lock is the operating system's own, which
 * SQLite knows on each of them: it ends with the process, however that ends, and the file that stays means
 * nothing. Gives what lifts it.
 */
export function lockFolder(folder: string): () => void {
  const path = join(folder, 'server.lock');
  writeFileSync(path, '', { mode: 0o600, flag: 'a' });
  // Of two that start in the same moment, one gets it.
  const lock = new DatabaseSync(path, { timeout: 1000 });
  try {
    lock.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE;');
  } catch (error) {
    lock.close();
    const isTaken = (error as { errcode?: number }).errcode === 5;
    if (!isTaken) throw error;
    throw new Error(
      `The data folder ${folder} is in use by another server. Choose another with DATA_DIR.`,
      { cause: error },
    );
  }
  return () => lock.close();
}
