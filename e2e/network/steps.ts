/*
 * Finds and changes connections between people, for tests that need them. The locators and
 * askToConnect work through the page as a person would, while changeConnection sends the commands
 * itself and connectAgain chains two of them. Each change first reads the present state of the
 * connection, because the command must name the revision it builds on.
 */
import type { ConnectionStatus } from '#features/network/connections/connection.records.ts';
import { expect, type Page, type Person, type World } from '../harness/index.ts';

export const rowOf = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ hasText: name });

export const pressIn = (page: Page, name: string, button: string) =>
  rowOf(page, name).getByRole('button', { name: button }).click();

export const relation = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Relazioni' }).getByRole('button', { name });

export async function askToConnect(page: Page, name: string): Promise<void> {
  const field = page.getByLabel('Cerca profili pubblici');
  // The block is looked at a single time below, without retries, so the number of connections has
  // to be there first.
  await expect(relation(page, 'Collegamenti')).toHaveText(/\d/);
  // Open by itself for whoever has no connections yet. What is in it counts as visible only a frame later.
  const isOpen = await field.evaluate((input) => input.closest('details')!.open);
  // A click toggles the block, so one that is already open would be shut.
  if (!isOpen) await page.getByText('Trovare nuovi collegamenti').click();
  await field.fill(name);
  await page.getByRole('button', { name: 'Cerca profili' }).click();
  await page.getByRole('button', { name: `Collega ${name}` }).click();
}

/** What one worker does about the connection with another, without a browser. */
export async function changeConnection(
  world: World,
  action: 'request' | 'accept' | 'remove',
  login: Person,
  other: Person,
  acting = world.as(login).acting,
): Promise<void> {
  const { call } = world.as(login);
  const target = { target_context_type: 'worker', target_context_id: world.as(other).workerId };
  const tie = await call<ConnectionStatus>('get_network_commands', {
    ...acting,
    ...target,
    action: 'status',
  });
  // A request names the person; accepting and removing name the connection found by the status
  // call.
  await call('manage_network_command', {
    ...acting,
    action,
    ...(action === 'request' ? target : { connection_id: tie.connection_id }),
    expected_revision: tie.revision,
    expected_write_version: tie.write_access.version,
    mutation_id: crypto.randomUUID(),
  });
}

export async function connectAgain(world: World, login: Person, other: Person): Promise<void> {
  await changeConnection(world, 'request', login, other);
  // Accepting needs the connection that the request has just made, and comes from the other side.
  await changeConnection(world, 'accept', other, login);
}
