/*
 * Drives the administrators' post and review queues in browser pages and checks decisions on the
 * page and, in several tests, in the backend's tables. Tests prepare the `world` through backend
 * calls or SQL, then open one page per login. Faults and recordings are installed on a page for
 * one named call, and have to be in place before the press that sends it. A recording begins where
 * `recordCalls` stands, so earlier reads of the queue are not in it.
 */
import type { Page } from '@playwright/test';
import postActivity from '../../local-backend/channels/postActivity.ts';
import { addMember } from '../../local-backend/domain/spaces.ts';
import { publishedPost } from '../composer/steps.ts';
import {
  actAs,
  dropCall,
  expect,
  failCall,
  loseReply,
  navigate,
  press,
  recordCalls,
  setOffline,
  test,
  type World,
} from '../harness/index.ts';

const path = '/ModerazionePost';

/** The queue is shown before its channel has joined. */
async function untilHearing({ as, backend }: World) {
  const { accountId } = as('admin');
  // The backend is asked, because the page does not show whether it has joined. Only the account
  // of `admin` is looked for, so the wait serves pages opened with that login.
  const isHearing = () => backend.command(({ joined }) => joined(postActivity).has(accountId));
  await expect.poll(isHearing).toBe(true);
}

/**
 * Needs a dialog already opened by a press such as Rifiuta, Approva or Elimina commento. The
 * reason is chosen by its visible label, whereas the table keeps a code: 'Molestie' is stored as
 * 'harassment'.
 */
async function confirm(page: Page, reason: string) {
  await page.getByLabel('Motivo della decisione').selectOption({ label: reason });
  await press(page, 'Conferma decisione');
}

test('a rejected post leaves an open feed', async ({ world }) => {
  const sara = world.as('sara');
  const post = await publishedPost(world, 'sara', 'Compra follower qui', {
    poll: { question: 'Quanti ne vuoi?', options: ['Mille', 'Diecimila'] },
  });
  for (const login of ['luca', 'irina', 'nadia']) {
    const reporter = world.as(login);
    const report = { content_type: 'post', content_id: post.id, reason: 'spam' };
    await reporter.call('report_post_content', { ...reporter.acting, ...report });
  }
  // Opened after three reports and before the decision. The post is still visible here, so reports
  // alone have not hidden it. The page is not reloaded later, so the last check proves that an
  // open feed drops the post by itself.
  const feed = await world.visit({ as: 'marco', path: '/Home' });
  await expect(feed.getByText('Compra follower qui')).toBeVisible();

  const page = await world.visit({ as: 'admin', path });
  const waiting = page.getByRole('article').filter({ hasText: 'Compra follower qui' });
  // Question and options run together because the text of neighbouring elements is joined without
  // a separator.
  await expect(waiting).toContainText('Quanti ne vuoi?MilleDiecimila');
  await waiting.getByRole('button', { name: 'Rifiuta' }).click();
  await expect(page.getByLabel('Motivo della decisione')).toBeFocused();
  // A like is none of the moderators' business. A report re-reads the queue under the dialog.
  await untilHearing(world);
  // Starts counting only now, after the queue has been read and the channel joined. The like goes
  // out before the report, so a read that it caused would be counted too and the length would be 2
  // instead of 1.
  const reads = recordCalls(page, 'manage_post_moderation');
  // Without `times` the failure lasts until `repair` is called. The re-read after Chiara's report
  // therefore fails, and the error has to appear inside the dialog that is already open.
  const repair = await failCall(page, 'manage_post_moderation');
  await sara.call('manage_post_like', { ...sara.acting, post_id: post.id, liked: true });
  const chiara = world.as('chiara');
  const report = { content_type: 'post', content_id: post.id, reason: 'scam' };
  await chiara.call('report_post_content', { ...chiara.acting, ...report });
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Non è stato possibile aggiornare la coda.');
  expect(reads).toHaveLength(1);
  // Has to come before the button, or the repeated read would fail as well. The dialog survives
  // both reads, and the decision is then confirmed in it.
  await repair();
  await dialog.getByRole('button', { name: 'Aggiorna la coda' }).click();
  await confirm(page, 'Spam');
  await expect(page.getByText('1 elemento caricato')).toBeVisible();
  await expect(feed.getByText('Compra follower qui')).toBeHidden();
});

test('a reported comment is deleted once, although the reply was lost', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path });
  await press(page, 'Visualizza allegato');
  await expect(page.getByAltText('Allegato da moderare')).toBeVisible();
  await press(page, 'Segnalazioni');
  await press(page, 'Elimina commento');
  // The backend carries out the deletion but the page gets no answer, so it can't tell success
  // from failure. The same decision is then sent again, and the checks below show that it counted
  // once.
  await loseReply(page, 'manage_post_moderation');
  await confirm(page, 'Molestie');
  await expect(page.getByText('Esito non confermato.')).toBeVisible();
  await press(page, 'Riprova la stessa decisione');
  await expect(page.getByText('3 elementi caricati')).toBeVisible();
  const { db } = world.backend;
  expect(db.all("SELECT 1 FROM post_comment WHERE content LIKE '%cretino%'")).toEqual([]);
  // The whole table is compared, so a second row from the repeated decision would fail here.
  expect(db.all('SELECT decision, reason FROM admin_decision')).toEqual([
    { decision: 'actioned', reason: 'harassment' },
  ]);
});

test('offline no decision is sent', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path });
  // Offline the channel would fail to join, which locks every decision.
  await untilHearing(world);
  await press(page, 'Approva');
  // Placed after the queue has loaded and before the connection goes. The empty list at the end
  // thus covers the confirmation itself: the dialog was opened online, and the page has to notice
  // at the last press that it is offline.
  const sent = recordCalls(page, 'manage_post_moderation');
  await setOffline(page);
  await confirm(page, 'Rispetta le regole');
  await expect(page.getByText('Sei offline. Riprova quando torni online.')).toBeVisible();
  expect(sent).toEqual([]);
});

test('a decision of unknown outcome is not sent again from another context', async ({ world }) => {
  const { context_id } = world.companyOf('Sole di Ponente');
  const { accountId } = world.as('admin');
  // Makes the administrator a member of the company before the page opens, so that `actAs` has a
  // second context to change to.
  world.backend.command((tools) => addMember(tools, context_id, accountId, 'admin'));
  const page = await world.visit({ as: 'admin', path: '/ModerazioneRecensioni' });
  await page.getByRole('button', { name: 'Leggi e controlla' }).first().click();
  await expect(page.getByRole('button', { name: 'Approva recensione' })).toBeEnabled();
  // Recording starts before the approval, which makes the dropped approval the first entry of
  // `sent`.
  const sent = recordCalls(page, 'manage_profile_review_moderation');
  const repair = await dropCall(page, 'manage_profile_review_moderation');
  await press(page, 'Approva recensione');
  await expect(page.getByText('Invio non confermato.')).toBeVisible();
  // From here calls get through again. A page that repeated the approval by itself would now
  // succeed, and the repeat would be recorded.
  await repair();
  await navigate(page, '/Home');
  await actAs(page, 'Sole di Ponente');
  await navigate(page, '/ModerazioneRecensioni');
  await expect(page.getByRole('button', { name: 'Leggi e controlla' })).toHaveCount(2);
  // `slice(1)` leaves out the dropped approval. The array must match in length too, so the
  // company's list is the one call allowed after it.
  expect(sent.slice(1)).toMatchObject([{ action: 'list', context_type: 'company' }]);
});

test('a review is rejected once, with its reason', async ({ world }) => {
  const page = await world.visit({ as: 'admin', path: '/ModerazioneRecensioni' });
  await page.getByRole('button', { name: 'Leggi e controlla' }).first().click();
  await page.getByLabel('Motivo della decisione').selectOption('unrelated');
  // Choosing a reason for rejection rules out approval. The reason is selected here by its value,
  // `unrelated`, and read back below as its Italian text.
  await expect(page.getByRole('button', { name: 'Approva recensione' })).toBeDisabled();
  await loseReply(page, 'manage_profile_review_moderation');
  await press(page, 'Rifiuta recensione');
  await press(page, 'Verifica lo stesso invio');
  await expect(page.getByText('Motivo registrato: Non riguarda il lavoro svolto')).toBeVisible();
  // The rejection was sent, its reply lost, and then verified with the same submission: one row
  // means that it was not recorded twice.
  expect(world.backend.db.all('SELECT 1 FROM admin_decision')).toHaveLength(1);
  await page.getByLabel('Recensioni da mostrare').selectOption('rejected');
  await expect(page.getByText('Accordo verificato · Rifiutate')).toHaveCount(2);

  await page.getByLabel('Recensioni da mostrare').selectOption('approved');
  // A locator is looked up again at each use, so `last` still finds the end of the list after the
  // detail has been closed. Closing has to bring the reader back to that entry, not to the top.
  const last = page.getByRole('list', { name: 'Elenco recensioni' }).getByRole('listitem').last();
  await last.getByRole('button', { name: 'Leggi e controlla' }).click();
  await press(page, 'Chiudi dettaglio');
  await expect(last).toBeInViewport();
});

test('what concerns an administrator waits for another one, and both read what is true', async ({
  world,
}) => {
  const { db } = world.backend;
  // Both updates have no WHERE and touch all rows: old reports and waiting posts are out of the
  // way before the new one is made. Giulia becomes an administrator before she opens a page.
  db.run("UPDATE post_report SET status = 'dismissed'");
  db.run("UPDATE post SET status = 'approved'");
  db.run("UPDATE auth_account SET role = 'admin' WHERE email = 'giulia@example.com'");
  const post = await publishedPost(world, 'giulia', 'Cerco soci');
  const marco = world.as('marco');
  const report = { content_type: 'post', content_id: post.id, reason: 'spam' };
  await marco.call('report_post_content', { ...marco.acting, ...report });

  const page = await world.visit({ as: 'giulia', path });
  await press(page, 'Segnalazioni');
  await expect(page.getByText('lo decide un altro amministratore')).toBeVisible();
  // Comes after the notice has appeared. On a page still loading, a count of 0 would hold without
  // proving that the post is withheld from its own author.
  await expect(page.getByText('Cerco soci')).toHaveCount(0);
  const other = await world.visit({ as: 'admin', path });
  await press(other, 'Segnalazioni');
  await expect(other.getByText('Cerco soci')).toBeVisible();
});
