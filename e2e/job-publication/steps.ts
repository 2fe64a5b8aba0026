/*
 * Playwright helpers that fill the job publication form and find the job cards it leads to. Each
 * helper works on the step already on screen: `describeJob` and `chooseFlashConditions` stop
 * before "Continua", so a test can still change a value. `writeFlashJob` joins them in order and
 * ends on the preview, with nothing published.
 */
import type { Page } from '@playwright/test';
import { expect, press } from '../harness/index.ts';

export const field = (page: Page, name: string) => page.locator(`form [name="${name}"]`);

export const jobCard = (page: Page, title: string) => page.getByRole('article', { name: title });

export const openJob = (page: Page, title: string) =>
  jobCard(page, title).getByRole('button').click();

/**
 * The day is counted in UTC, as the `YYYY-MM-DD` that a date field takes: at 23:30 UTC on the 3rd,
 * `inDays(1)` gives the 4th.
 */
export const inDays = (days: number) =>
  new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);

export async function describeJob(page: Page, title: string): Promise<void> {
  await field(page, 'title').fill(title);
  await field(page, 'category').selectOption('ristorazione');
  await field(page, 'description').fill(
    'Cerchiamo una persona precisa, abituata al lavoro di squadra.',
  );
  await field(page, 'location').fill('Bologna, Santo Stefano');
  await field(page, 'date').fill(inDays(10));
  await field(page, 'time_start').fill('09:00');
  await field(page, 'time_end').fill('13:00');
}

export async function chooseFlashConditions(page: Page): Promise<void> {
  // Checking the radio waits for this step to be on screen. That must come first, because `all()`
  // takes the checkboxes present at that moment without waiting.
  await page.getByRole('radio', { name: /Lavoro autonomo occasionale/ }).check();
  for (const declaration of await page.getByRole('checkbox').all()) await declaration.check();
  await field(page, 'compensation_min').fill('14.5');
}

/** The first step of a company's job by its CCNL. */
export async function describeCareerJob(page: Page, title: string): Promise<void> {
  await page.getByRole('button', { name: /^Carriera\./ }).click();
  await press(page, 'Cambia formato');
  await describeJob(page, title);
  await press(page, '#LavoroDiSquadra');
}

export async function chooseContract(page: Page, schedule: string, hours: string): Promise<void> {
  await page.getByLabel('Tipo di contratto').selectOption('permanent');
  await page.getByLabel('Orario di lavoro').selectOption(schedule);
  await page.getByLabel('Ore settimanali').fill(hours);
}

/** The level by its place in the list, whose first entry is none. */
export async function chooseLevel(page: Page, agreement: string, level: number): Promise<void> {
  // `selectOption` compares the whole label, so the suffix has to be part of it.
  const label = `${agreement} (dati dimostrativi)`;
  await page.getByLabel('CCNL applicato').selectOption({ label });
  await page.getByLabel('Livello CCNL').selectOption({ index: level });
}

/** From the blank form to the summary of a private person's Flash job. */
export async function writeFlashJob(page: Page, title: string): Promise<void> {
  await describeJob(page, title);
  await press(page, 'Continua');
  await chooseFlashConditions(page);
  await press(page, 'Continua');
  await expect(page.getByRole('article', { name: 'Anteprima' })).toContainText(title);
}
