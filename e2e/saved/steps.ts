import { expect, kept, keptByPhone, type Page, type PhoneShell } from '../harness/index.ts';

export const saved = (page: Page) => page.getByLabel('Contenuti salvati sul dispositivo');

/** Looks at a page until nothing more of it is being saved. */
export async function untilSaved(page: Page, domain: string, shell?: PhoneShell): Promise<void> {
  const awaited = page.locator('main [data-identity-media-ready=false]:not(:has(img))');
  const counts: number[] = [];
  const isSettled = async () => {
    const { domains } = shell ? keptByPhone(shell) : await kept(page);
    counts.unshift(domains.length);
    const isAllHere = domains.includes(domain) && domains.includes('startup');
    return isAllHere && counts[2] === counts[0] && (await awaited.count()) === 0;
  };
  // Pictures are saved one by one, and without them nothing is shown.
  await expect.poll(isSettled, { intervals: [700], timeout: 120_000 }).toBe(true);
}
