/*
 * Holds the steps that the composer tests share: locators for its parts, actions on audience,
 * photos and poll, and a way to publish a post by a direct call. The actions work by visible names
 * and roles, and each expects the composer to be on the page already. `photo` makes the files that
 * `addPhotos` hands to the chooser from `openPicker`, then confirms one by one.
 */
import type { Page } from '@playwright/test';
import { expect, type Person, press, type World } from '../harness/index.ts';

export const postText = (page: Page) => page.getByRole('textbox', { name: 'Testo del post' });

export const fullEditor = (page: Page) => page.getByRole('dialog', { name: 'Crea Post' });

/**
 * `hasText` matches a part of the article and ignores case, so the text has to be one that no
 * other post contains.
 */
export const feedPost = (page: Page, text: string) =>
  page.getByRole('article').filter({ hasText: text });

/**
 * All but `acting` goes into the patch as it is, after the defaults. A given `privacy` therefore
 * replaces "public".
 */
interface PostOptions {
  /** Their own profile, unless it is `world.companyOf(…)`. */
  acting?: object;
  poll?: { question: string; options: string[] };
  privacy?: 'public' | 'followers';
  mentions?: object[];
  location?: string;
  external_link?: string;
}

/** A post that somebody publishes without a browser. */
export async function publishedPost(
  world: World,
  author: Person,
  content: string,
  { acting, ...patch }: PostOptions = {},
) {
  const person = world.as(author);
  const { post } = await person.call<{ post: { id: string } }>('manage_post', {
    action: 'create',
    ...(acting ?? person.acting),
    request_id: crypto.randomUUID(),
    patch: { content, privacy: 'public', ...patch },
  });
  const removal = { action: 'delete', post_id: post.id, expected_revision: 1 };
  return {
    id: post.id,
    path: `/Post?id=${post.id}`,
    /** As long as nobody has edited it. */
    remove: () => person.call('manage_post', { ...(acting ?? person.acting), ...removal }),
  };
}

/**
 * The button is found by the start of its name and under any id that begins with "vesk-composer".
 */
export async function chooseAudience(page: Page, name: string): Promise<void> {
  await page
    .locator('[id^=vesk-composer]')
    .getByRole('button', { name: /^Pubblico del Post/ })
    .click();
  await page.getByRole('dialog').getByRole('button', { name }).click();
}

/** A picture that the browser draws, so that no file has to be kept for it. */
export async function photo(page: Page, hue: number, width = 1200, height = 1600) {
  // A canvas exists only in the browser, and what `evaluate` returns must be serializable. The
  // picture therefore travels as a data URL.
  const address = await page.evaluate(
    (of) => {
      const canvas = Object.assign(document.createElement('canvas'), of);
      const context = canvas.getContext('2d')!;
      context.fillStyle = `hsl(${of.hue} 50% 60%)`;
      context.fillRect(0, 0, of.width, of.height);
      context.fillStyle = 'white';
      // Seven radians are more than a full turn of about 6.28, so the circle closes. At 1200 by
      // 1600 it has its centre at 600, 800 and a radius of 240.
      context.arc(of.width / 2, of.height / 2, of.width / 5, 0, 7);
      context.fill();
      return canvas.toDataURL('image/jpeg');
    },
    { hue, width, height },
  );
  // Only what follows the comma of the data URL is base64.
  const buffer = Buffer.from(address.split(',')[1]!, 'base64');
  return { name: `foto-${hue}.jpg`, mimeType: 'image/jpeg', buffer };
}

type Picked = Awaited<ReturnType<typeof photo>>;

export async function openPicker(page: Page) {
  // The wait begins before the press, or the event could pass unheard.
  const chooser = page.waitForEvent('filechooser');
  await press(page, 'Aggiungi immagini');
  return chooser;
}

export async function addPhotos(page: Page, files: Picked[]): Promise<void> {
  await (await openPicker(page)).setFiles(files);
  for (let step = 1; step <= files.length; step += 1) {
    // Waiting for the count keeps a press from hitting the dialog of the photo before. With three
    // files, "· 1/3" and "· 2/3" are confirmed and "· 3/3" ends with "Usa queste foto".
    await expect(page.getByRole('dialog', { name: `· ${step}/${files.length}` })).toBeVisible();
    await press(page, step < files.length ? 'Conferma e continua' : 'Usa queste foto');
  }
}

export async function addPoll(page: Page, question: string, options: string[]): Promise<void> {
  await press(page, 'Aggiungi o modifica sondaggio');
  await page.getByLabel('Domanda del sondaggio').fill(question);
  for (const [index, option] of options.entries()) {
    // The form starts with two options, which are focused by name. From the third on, "Aggiungi
    // opzione" has to put the focus in the new field itself, because the typing names none.
    if (index > 1) await press(page, 'Aggiungi opzione');
    else await page.getByRole('textbox', { name: `Opzione ${index + 1}` }).focus();
    await page.keyboard.type(option);
  }
  await press(page, 'Conferma');
}
