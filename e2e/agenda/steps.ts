import { actAs, hour, navigate, type Page, press, type World } from '../harness/index.ts';

export const path = '/DisponibilitaLavoratore';

/**
 * The agenda opens on the month by UTC, and a new event begins on Italy's today: in the last hours of a
 * month that is the next one, where the journey would not see it. It goes on when that has begun.
 */
export async function awaitNewMonth(world: World): Promise<void> {
  const now = world.backend.clock.ms();
  const monthOf = (time: number) => new Date(time).getUTCMonth();
  if (monthOf(now) !== monthOf(now + 3 * hour)) await world.passTime(3 * hour);
}

export const cardOf = (page: Page, title: string) =>
  page
    .getByRole('list', { name: 'Eventi del mese' })
    .getByRole('listitem')
    .filter({ hasText: title });

export async function addEvent(page: Page, title: string): Promise<void> {
  await press(page, 'Nuovo evento');
  await page.getByLabel('Titolo').first().fill(title);
  await press(page, 'Salva evento');
}

/** The agenda of another profile takes the place of this one, with its draft and its command. */
export async function visitOtherProfile(page: Page): Promise<void> {
  await navigate(page, '/Home');
  await actAs(page, 'Ferrero Legno');
  await actAs(page, 'Giulia Ferrero');
  await navigate(page, path);
}
