import { withoutMetadata } from '#core/files/withoutMetadata.ts';
import type { Clock } from './clock.ts';
import type { Database } from './database.ts';
import { type Files, shelves } from './files.ts';
import { removeUnneeded } from './media.ts';
import { digestOf } from './signing.ts';

interface Store {
  db: Database;
  clock: Clock;
  files: Files;
}

/** A kill between a row and its file leaves the file: for whoever erased their account, for ever. */
function clearShelf(store: Store, shelf: string): void {
  for (const digest of store.files.list(shelf)) removeUnneeded(store, digest);
}

/** Looks through one shelf in each turn of the timed work, so that nobody waits for all. */
export function clearNextShelf(store: Store): void {
  const turn = Math.floor(store.clock.ms() / 30_000);
  clearShelf(store, shelves[turn % shelves.length]!);
}

/**
 * Files that were stored while cameras still had their say. Where more is taken out than before, another
 * name of the setting has all of them cleaned again.
 */
async function cleanStoredFiles({ db, files }: Store): Promise<void> {
  const name = 'media_without_times';
  if (db.get('SELECT 1 FROM core_setting WHERE name = ?', name)) return;
  for (const { digest } of db.all<{ digest: string }>('SELECT DISTINCT digest FROM media_asset')) {
    const bytes = await (await files.read(digest))?.bytes();
    if (!bytes) continue;
    const clean = withoutMetadata(bytes);
    const next = digestOf(clean);
    if (next === digest) continue;
    files.write(next, clean);
    db.run(
      'UPDATE media_asset SET digest = ?, size = ? WHERE digest = ?',
      next,
      clean.length,
      digest,
    );
    files.remove(digest);
  }
  db.insert('core_setting', { name, value: 'done' });
}

/** Before anybody is answered. */
export async function prepareStoredFiles(store: Store): Promise<void> {
  await cleanStoredFiles(store);
  for (const shelf of shelves) clearShelf(store, shelf);
}
