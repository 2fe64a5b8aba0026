import { basename } from 'node:path';
import type { Backend } from '../backend.ts';
import { scanFiles } from '../core/scan.ts';
import { openWorld, type Seed } from './world.ts';

/**
 * Runs the seeds that this database has not had, also where a later one has run. Each goes in whole
 * or not at all, so nothing else may use the backend meanwhile.
 */
export async function sowMissing(
  backend: Backend,
  onFailure: (name: string, error: unknown) => void,
): Promise<void> {
  const { db, clock } = backend;
  for (const [file, load] of scanFiles<Seed>('seed/[0-9][0-9]-*.ts')) {
    // What expires is sown again at the first start of each day.
    const day = file.endsWith('.daily.ts') ? ` ${new Date().toDateString()}` : '';
    const name = basename(file, '.ts') + day;
    if (db.get('SELECT 1 FROM core_seed WHERE name = ?', name)) continue;
    db.run('BEGIN IMMEDIATE');
    try {
      await load()(openWorld(backend));
      db.insert('core_seed', { name });
      db.run('COMMIT');
    } catch (error) {
      db.run('ROLLBACK');
      onFailure(name, error);
    } finally {
      clock.release();
    }
  }
}
