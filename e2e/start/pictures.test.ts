import { hangCall, openPhoneShell, test } from '../harness/index.ts';

test('an iPhone’s application does not wait behind its mark for pictures that never come', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', shell: openPhoneShell('ios'), path: null });
  await hangCall(page, /\/storage\/v1\//);
  // A picture that is asked for early holds up the page's load event too.
  await page.goto('/Home', { waitUntil: 'commit' });
  const mark = page.getByRole('status', { name: 'Avvio di Quillorant' });
  await mark.waitFor();
  await page.getByRole('article').first().waitFor();
  await mark.waitFor({ state: 'detached' });
});
