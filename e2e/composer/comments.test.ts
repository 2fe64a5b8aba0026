/*
 * Browser tests of commenting on a post: photos, mentions, answers, reactions and reports, and
 * what becomes of the text when it cannot be sent. Several people have the same post open in pages
 * of their own, so what one of them writes or deletes must show up for the others. `field` and
 * `row` take the page as an argument and serve whoever is acting.
 */
import type { Page } from '@playwright/test';
import {
  expect,
  failCall,
  loseReply,
  press,
  setHidden,
  setOffline,
  test,
} from '../harness/index.ts';
import { say } from '../posts/steps.ts';
import { feedPost, photo, publishedPost } from './steps.ts';

const field = (page: Page) => page.getByRole('textbox', { name: 'Scrivi un commento' });
/**
 * Answers are shown in a list inside the comment they belong to, so an outer item contains the
 * text of the inner ones too. The innermost match comes last in document order.
 */
const row = (page: Page, text: string) =>
  page.getByRole('listitem').filter({ hasText: text }).last();

async function openPicker(page: Page) {
  // Waiting starts before the press and is not awaited yet; started afterwards, it could miss the
  // event.
  const chooser = page.waitForEvent('filechooser');
  await press(page, 'Aggiungi immagine al commento');
  return chooser;
}

test('Marco and Sara comment with a photo and a mention, answer, react and report', {
  tag: '@sparing',
}, async ({ world }) => {
  const { path } = await publishedPost(world, 'giulia', 'Chi passa in laboratorio?');
  const marco = await world.visit({ as: 'marco', path });
  await field(marco).pressSequentially('Vengo con @sar');
  await marco.getByRole('option', { name: /Sara Conti/ }).click();
  // A phone's camera hides the page.
  const picker = await openPicker(marco);
  await setHidden(marco);
  await picker.setFiles([await photo(marco, 30)]);
  await setHidden(marco, false);
  await expect(marco.getByAltText('Anteprima allegato')).toBeVisible();
  await loseReply(marco, 'manage_post_comment');
  await press(marco, 'Invia commento');
  await expect(row(marco, 'Vengo con')).toBeVisible();
  await expect(field(marco)).toHaveValue('');
  await expect(marco.locator('[data-sonner-toast]')).toHaveCount(0);

  const sara = await world.visit({ as: 'sara', path });
  const his = row(sara, 'Vengo con');
  // Marco's page lost the reply to this comment. A count of one shows that it was not stored a
  // second time.
  await expect(sara.getByAltText('Immagine allegata al commento')).toHaveCount(1);
  await expect(his.getByRole('link', { name: /^@sara/ })).toBeVisible();
  await press(sara, 'Reagisci');
  await press(sara, '🙏');
  await press(sara, 'Opzioni commento');
  await sara.getByRole('menuitem', { name: 'Segnala commento' }).click();
  await expect(sara.getByText('Segnalazione inviata')).toBeVisible();
  await press(sara, 'Rispondi');
  await expect(field(sara)).toBeFocused();
  await say(sara, 'Ci sarò');
  await expect(row(marco, 'Vengo con').getByRole('list')).toContainText('Ci sarò');
  // Sara's answer had to reach the open page by itself; her reaction is looked up after a reload.
  await marco.reload();
  await expect(marco.getByRole('button', { name: '🙏 1' })).toBeVisible();
});

test('offline, refused or with a file that is no photo, the comment stays', async ({ world }) => {
  await publishedPost(world, 'giulia', 'Chi passa in laboratorio?');
  const page = await world.visit({ as: 'sara' });
  await feedPost(page, 'Chi passa in laboratorio?')
    .getByRole('button', { name: 'Apri commenti' })
    .click();
  const notice = (text: string | RegExp) =>
    page.locator('[data-sonner-toast]').filter({ hasText: text });
  // The list must have loaded before the connection goes, or its own failure would mix with that
  // of the comment.
  await page.getByText('Nessun commento ancora').waitFor();
  await setOffline(page);
  await say(page, 'Io, domani');
  await expect(notice('Sei offline. La bozza resta disponibile')).toBeVisible();
  await setOffline(page, false);

  // The text is not typed again: what goes out here is the draft that stayed in the field while
  // offline.
  await failCall(page, 'manage_post_comment', { status: 403, times: 1 });
  await press(page, 'Invia commento');
  await expect(notice(/autorizz|permess|consentit/i)).toBeVisible();

  // Name and type both claim a JPEG, so just a look at the content can tell that this is plain
  // text.
  const buffer = Buffer.from('solo testo');
  await (await openPicker(page)).setFiles({ name: 'nota.jpg', mimeType: 'image/jpeg', buffer });
  await press(page, 'Invia commento');
  await expect(notice('Usa un’immagine JPEG, PNG o WebP')).toBeVisible();
  await expect(field(page)).toHaveValue('Io, domani');
  await press(page, 'Rimuovi allegato dalla bozza');

  await page.setViewportSize({ width: 390, height: 420 });
  await field(page).pressSequentially(' con @mar');
  const option = page.getByRole('option').first();
  // On a screen 420 pixels high, the suggestions, the field and the button must all fit at the
  // same time.
  for (const part of [option, field(page), page.getByRole('button', { name: 'Invia commento' })]) {
    await expect(part).toBeInViewport();
  }
  // Enter takes the suggested mention; the comment is sent by the separate press that follows.
  await page.keyboard.press('Enter');
  await press(page, 'Invia commento');
  await expect(row(page, 'Io, domani con @')).toBeVisible();
});

test('a comment that is too long is not cut, and one whose post is deleted can be copied', async ({
  world,
}) => {
  const { path, remove } = await publishedPost(world, 'marco', 'Lo cancello tra poco');
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  const itsPage = await world.visit({ as: 'sara', path });
  await field(itsPage).fill('Anch’io');
  await feedPost(page, 'Lo cancello tra poco')
    .getByRole('button', { name: /^Apri commenti/ })
    .first()
    .click();
  // One character above the limit of 4,000, while `length` counts 8,002, because each of these
  // takes two units. The text has to be refused whole, not shortened until it fits.
  await field(page).fill('😀'.repeat(4001));
  await expect(page.getByText('Scrivi al massimo 4.000 caratteri.')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Invia commento' })).toBeDisabled();
  await field(page).fill('Peccato, ci tenevo');

  await remove();
  // The deletion must reach both the feed and the post's own page, and each still holds unsent
  // text to copy.
  for (const reader of [page, itsPage]) {
    await expect(reader.getByText('Il post non c’è più.')).toBeVisible();
    await expect(reader.getByRole('button', { name: 'Copia' })).toBeVisible();
  }
});
