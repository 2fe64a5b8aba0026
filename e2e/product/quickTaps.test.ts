import { publishedPost } from '../composer/steps.ts';
import { chooseFlashConditions, describeJob, openJob } from '../job-publication/steps.ts';
import { applyAsSara, stand } from '../jobs/applicationSteps.ts';
import { commentOn, repostOf } from '../posts/steps.ts';
import {
  desktop,
  expect,
  type Page,
  phone,
  press,
  recordCalls,
  test,
  type World,
} from '../harness/index.ts';

interface Place {
  x: number;
  y: number;
}

/**
 * The second tap waits for what must not take it, and says that it came 150 ms after the first one: on a
 * busy machine both would otherwise be over before anything has changed.
 */
async function tapTwice(page: Page, place: Place, between: () => Promise<unknown>): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  const isPhone = page.viewportSize()!.width < 700;
  const began = Date.now() / 1000;
  for (const tap of [0, 1]) {
    if (tap === 1) await between();
    const timestamp = began + tap * 0.15;
    // Sent together: a finger that rests for long is no tap.
    const sent = [true, false].map((isDown) =>
      isPhone
        ? devtools.send('Input.dispatchTouchEvent', {
            type: isDown ? 'touchStart' : 'touchEnd',
            touchPoints: isDown ? [place] : [],
            timestamp,
          })
        : devtools.send('Input.dispatchMouseEvent', {
            type: isDown ? 'mousePressed' : 'mouseReleased',
            button: 'left',
            clickCount: tap + 1,
            ...place,
            timestamp,
          }),
    );
    await Promise.all(sent);
  }
}

/** A button of that name has come under the finger. */
const comesTo = (page: Page, { x, y }: Place, name: string) =>
  page.waitForFunction(
    ([x, y, name]) =>
      [...document.querySelectorAll('button')].some((button) => {
        const { left, right, top, bottom } = button.getBoundingClientRect();
        return button.textContent === name && left < x && x < right && top < y && y < bottom;
      }),
    [x, y, name] as const,
  );

/** Its middle, once nothing moves any more. */
async function placeOf(page: Page, name: string): Promise<Place> {
  const button = page.getByRole('button', { name, exact: true });
  await button.click({ trial: true });
  const { x, y, width, height } = (await button.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

const ferrero = { as: 'giulia', company: 'Ferrero Legno' };

/** What would answer itself: the way to the first button, and the one that comes under the finger. */
const questions: [button: string, answer: string, open: (world: World) => Promise<Page>][] = [
  [
    'Accetta',
    'Conferma',
    async (world) =>
      world.visit({ ...ferrero, path: `/Candidature?application_id=${await applyAsSara(world)}` }),
  ],
  [
    'Segnala una contestazione',
    'Conferma dichiarazione',
    async (world) => {
      const page = await world.visit({ as: 'irina', path: '/Accordi' });
      await page.getByRole('button', { name: 'Sviluppatore web' }).click();
      return page;
    },
  ],
  [
    'Chiudi annuncio',
    'Conferma chiusura',
    async (world) => {
      const page = await world.visit({ ...ferrero, path: '/Annunci' });
      await openJob(page, stand);
      return page;
    },
  ],
  [
    'Continua',
    'Pubblica annuncio',
    async (world) => {
      const page = await world.visit({ as: 'sara', path: '/NuovaRichiesta' });
      await describeJob(page, 'Aiuto per il trasloco');
      await press(page, 'Continua');
      await chooseFlashConditions(page);
      // The buttons keep their place above the keyboard.
      await page.setViewportSize({ ...phone, height: phone.height - 330 });
      return page;
    },
  ],
  [
    'Rimuovi repost',
    'Rimuovi repost',
    async (world) => {
      const { id } = await publishedPost(world, 'sara', 'Porte aperte sabato');
      const repost = await repostOf(world, 'giulia', id);
      await commentOn(world, 'marco', repost, 'Ci sarò');
      const page = await world.visit({ as: 'giulia', path: `/Post?id=${repost}` });
      // The answer comes to the middle, where the button is on a phone as low as this.
      await page.setViewportSize({ ...phone, height: 620 });
      return page;
    },
  ],
];

for (const [button, answer, open] of questions) {
  test(`two quick taps on “${button}” leave the answer to the person`, async ({ world }) => {
    const page = await open(world);
    const place = await placeOf(page, button);
    await tapTwice(page, place, () => comesTo(page, place, answer));
    await press(page, answer);
    await expect(page.getByRole('button', { name: answer, exact: true })).toHaveCount(0);
  });
}

test('a double click on an announcement sends no application', async ({ world }) => {
  const path = `/ProfiloAzienda?companyId=${world.companyOf('Ferrero Legno').context_id}`;
  const page = await world.visit({ as: 'sara', path, size: desktop });
  await page.getByRole('tab', { name: 'Annunci' }).click();
  const card = page.getByRole('article', { name: stand }).getByRole('button').first();
  await card.click();
  // Beside the tab bar, which covers the page at its middle.
  const place = { ...(await placeOf(page, 'Invia candidatura')), x: 400 };
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  const { y, height } = (await card.boundingBox())!;
  await page.mouse.wheel(0, y + height / 2 - place.y);
  await expect
    .poll(async () => Math.abs((await card.boundingBox())!.y + height / 2 - place.y))
    .toBeLessThan(5);

  await tapTwice(page, place, () => comesTo(page, place, 'Invia candidatura'));
  await press(page, 'Invia candidatura');
  await expect(page.getByText('La proposta è registrata.')).toBeVisible();
});

test('a second tap on “Invia conferma” confirms no second skill', async ({ world }) => {
  const page = await world.visit({ as: 'marco', path: '/@saraconti' });
  await press(page, 'Conferma competenze');
  // The sheet is as high as it gets, so that its button keeps its place.
  await page.setViewportSize({ ...phone, height: 500 });
  const place = await placeOf(page, 'Invia conferma');
  const sent = recordCalls(page, 'manage_skill_endorsements');
  await tapTwice(page, place, () => page.getByText('Conferma inviata').waitFor());
  // The button is free only when nothing is being sent.
  await placeOf(page, 'Invia conferma');
  expect(sent.filter(({ action }) => action === 'create')).toHaveLength(1);
});
