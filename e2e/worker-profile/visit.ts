/*
 * Builds the address of a worker's page from a login, finds its heading and visitor buttons, and
 * changes the worker behind a page that is open.
 */
import { announceProfileChange } from '#local/domain/workers/profiles.ts';
import type { Page, World } from '../harness/index.ts';

export const idOf = (world: World, login: string) => world.as(login).acting.context_id;

export const profileOf = (world: World, login: string) =>
  `/ProfiloLavoratore?workerId=${idOf(world, login)}`;

export const nameOn = (page: Page, name: string) => page.getByRole('heading', { name, level: 1 });

export const action = (page: Page, name: string) =>
  page.locator('[data-worker-visitor-actions]').getByRole('button', { name, exact: true });

/** Changes columns of the worker as their editor would, and tells whoever has the page open. */
export function changeWorker(world: World, login: string, change: Record<string, object | number>) {
  const id = idOf(world, login);
  world.backend.command((tools) => {
    // Both steps share one command, so the hint leaves after the commit and whoever reads again
    // finds the new values.
    tools.db.update('worker', id, change);
    announceProfileChange(tools, id);
  });
}
