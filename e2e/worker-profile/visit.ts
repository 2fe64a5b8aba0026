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
    tools.db.update('worker', id, change);
    announceProfileChange(tools, id);
  });
}

/** Accepts the request that `asker` has sent. */
export async function accept(world: World, login: string, asker: string): Promise<void> {
  const { acting, call } = world.as(login);
  const target = { target_context_type: 'worker', target_context_id: idOf(world, asker) };
  const { connection_id, revision, write_access } = await call<{
    connection_id: string;
    revision: number;
    write_access: { version: string };
  }>('get_network_commands', { ...acting, ...target, action: 'status' });
  await call('manage_network_command', {
    ...acting,
    action: 'accept',
    connection_id,
    expected_revision: revision,
    expected_write_version: write_access.version,
    mutation_id: crypto.randomUUID(),
  });
}
