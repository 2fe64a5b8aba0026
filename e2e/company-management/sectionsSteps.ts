import type { Page, Person, World } from '../harness/index.ts';

/** Opens the page of a company that the person works for. */
export const manage = (world: World, as: Person, company = 'Ferrero Legno') =>
  world.visit({ as, company, path: '/GestioneAzienda' });

/** Presses a tile of the management area and gives the sheet that it opens. */
export async function openSection(page: Page, tile: string, title: string) {
  await page.getByRole('button', { name: tile, exact: true }).click();
  const sheet = page.getByRole('dialog', { name: title });
  const button = (name: string) => sheet.getByRole('button', { name, exact: true });
  return { sheet, button };
}

/** Somebody who began with a company, and so has no worker's profile: `nuovo`. */
export async function openFounder(world: World, name = 'Bottega Nova') {
  const founder = world.as('nuovo');
  const space = { type: 'company', name, alias: 'bottega.nova', city: 'Asti' };
  const { context_id: companyId } = await founder.call<{ context_id: string }>(
    'create_initial_onboarding_profile',
    { ...space, imageUrl: null, initialIntent: 'home' },
  );
  return { ...founder, companyId };
}

export const chooseInMenu = (page: Page, name: string) =>
  page.getByRole('menuitem', { name }).click();
