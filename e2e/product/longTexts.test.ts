/*
 * Pastes texts beyond the limit into a message, a comment, a reference and a practical test, and
 * checks that the page refuses them openly instead of cutting them. The text is then shortened to
 * exactly the limit and sent, and the database must hold it unchanged in one row. The last two
 * tests first prepare, through calls, something for the person to answer.
 */
import type { Locator } from '@playwright/test';
import { formatNumber } from '#core/display/format.ts';
import { conversationOf, field as messageField, sendButton } from '../chat/conversationSteps.ts';
import { publishedPost } from '../composer/steps.ts';
import { expect, press, test, type World } from '../harness/index.ts';

/* Whatever is pasted arrives whole or not at all: nobody looks for the half sentence at the end. */

const line = 'Ho seguito il montaggio della cucina dal rilievo alla consegna. ';

/**
 * Compares the whole text, so a single lost character gives 0 rows, and a text that was sent twice
 * gives 2. Column and table go into the statement as they are and must be literals from this file;
 * only the text is bound.
 */
const expectStored = (world: World, column: string, table: string, text: string) =>
  expect
    .poll(() => world.backend.db.all(`SELECT 1 FROM ${table} WHERE ${column} = ?`, text).length)
    .toBe(1);

/** Pastes too much, is told so, shortens it to what fits and sends it; answers with what should arrive. */
async function writeTooMuch(field: Locator, button: Locator, longest: number): Promise<string> {
  const page = field.page();
  // The line has 64 characters and is repeated once for every 50 allowed, so the text is always
  // too long: for 5000 that makes 100 lines, or 6400 characters.
  const text = line.repeat(longest / 50);
  await field.focus();
  await page.keyboard.insertText(text);
  // A field with a `maxlength` would have cut the text on the way in, and this is where it would
  // show.
  await expect(field).toHaveValue(text);
  await expect(
    page.getByText(`Scrivi al massimo ${formatNumber(longest)} caratteri.`),
  ).toBeVisible();
  // Spaces at the ends do not count: 6400 characters are 6399 after trimming, which is 1399 too
  // many for 5000.
  const excess = text.trim().length - longest;
  await expect(page.getByText(`${formatNumber(excess)} di troppo`)).toBeVisible();
  await expect(button).toBeDisabled();

  const whole = text.slice(0, longest);
  await field.fill(whole);
  await button.click();
  // The answer is trimmed because a cut can fall just behind a space. At 5000 it falls within a
  // word, after 'Ho segui', and trimming takes nothing away.
  return whole.trim();
}

test('a long message is sent whole or not at all', async ({ world }) => {
  const { path } = await conversationOf(world, 'sara', 'giulia');
  const page = await world.visit({ as: 'giulia', path });
  const text = await writeTooMuch(messageField(page), sendButton(page), 5000);
  await expectStored(world, 'content', 'chat_message', text);
});

test('a long comment is published whole or not at all', async ({ world }) => {
  const { path } = await publishedPost(world, 'marco', 'Cucina consegnata');
  const page = await world.visit({ as: 'giulia', path });
  const button = page.getByRole('button', { name: 'Invia commento' });
  const text = await writeTooMuch(page.getByLabel('Scrivi un commento'), button, 4000);
  await expectStored(world, 'content', 'post_comment', text);
});

test('a long reference is sent whole or not at all', async ({ world }) => {
  // The request has to exist before the other person's page opens: it is the 1 in the tab's name,
  // which also means that no other request may be waiting there.
  const sara = world.as('sara');
  await sara.call('manage_professional_reference', {
    ...sara.acting,
    action: 'request',
    source_scope: 'connections',
    expected_revision: 0,
    author_context_type: 'worker',
    author_context_id: world.as('marco').workerId,
  });
  const page = await world.visit({ as: 'marco', path: '/ReferenzeProfessionali' });
  await page.getByRole('tab', { name: 'Da scrivere · 1' }).click();
  await press(page, 'Scrivi referenza');
  const button = page.getByRole('button', { name: 'Invia referenza' });
  const text = await writeTooMuch(page.getByLabel('Testo della referenza'), button, 2600);
  await expectStored(world, 'reference_text', 'proof_reference', text);
});

test('a practical test, which is handed in once, is handed in whole', async ({ world }) => {
  const sara = world.as('sara');
  const { item } = await world
    .as('marco')
    .call<{ item: { id: string } }>('manage_practical_test_result', {
      ...world.companyOf('Ferrero Legno'),
      action: 'propose',
      worker_context_id: sara.workerId,
      request_id: crypto.randomUUID(),
      skill_name: 'Pasta fresca',
      title: 'Sfoglia per cento',
      objective: 'Organizzare la linea.',
      instructions: 'Indica dosi e tempi.',
      expected_duration_minutes: 30,
      commercial_use_policy: 'prohibited',
    });
  // Only an accepted test can be handed in here. The answer uses the id from the proposal and
  // expects revision 1, so nothing may change the proposal in between.
  await sara.call('manage_practical_test_result', {
    ...sara.acting,
    action: 'respond',
    practical_test_id: item.id,
    expected_revision: 1,
    accepted: true,
    commercial_use_consent: false,
  });
  const page = await world.visit({ as: 'sara', path: '/Notifiche' });
  await page.getByText('Nuova proposta di prova pratica').click();
  const button = page.getByRole('button', { name: 'Invia consegna' });
  const text = await writeTooMuch(page.getByLabel('Consegna Sfoglia per cento'), button, 5000);
  await expectStored(world, 'submission_text', 'proof_practical_test', text);
});
