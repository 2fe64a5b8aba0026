/*
 * Tests the list of notifications: what lights the bell, where each kind leads, and how cards are
 * read and archived by swipe or button. The helpers at the top find cards by role and drag them by
 * a given distance. Several tests lose, hold or refuse the call behind the list, then check that
 * the page neither opens a wrong screen nor drops a card too early. Others change the data from a
 * second page and expect the first to follow without a reload.
 */
import type { Locator, Page } from '@playwright/test';
import {
  actAs,
  expect,
  failCall,
  holdCall,
  loseReply,
  navigate,
  press,
  setOffline,
  swipe,
  test,
} from '../harness/index.ts';
import { askCompany } from '../company-profile/steps.ts';
import { askToConnect } from '../network/steps.ts';

const cards = (page: Page) =>
  page.getByRole('region', { name: 'Notifiche', exact: true }).getByRole('article');
const isUnread = (card: Locator) => card.getByText('Da leggere', { exact: true });
const alert = (page: Page) => page.getByText('Notifiche non disponibili.');

async function pull(page: Page, card: Locator, distance: number): Promise<void> {
  // The card is measured after it has been scrolled, since its place on the screen is what the
  // finger needs.
  await card.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  const { y } = (await card.boundingBox())!;
  await swipe(
    page,
    [0, 0.5, 1].map((share) => ({ x: 200 + share * distance, y: y + 50 })),
  );
}

test('a request lights the bell at once, and one tap opens it', { tag: '@sparing' }, async ({
  world,
}) => {
  // The heading below counts exactly one signal, so no earlier notification may remain.
  world.backend.db.run('DELETE FROM notification');
  const luca = await world.visit({ as: 'luca', path: '/Aiuto' });
  const sara = await world.visit({ as: 'sara', path: '/Network' });
  await askToConnect(sara, 'Luca Gattuso');
  // Luca's page is on another screen and is not reloaded, so the signal has to reach it by itself.
  await expect(
    luca.getByText('Segnali da leggere').or(luca.getByLabel('Segnali da leggere')),
  ).toBeAttached();
  await luca.getByRole('button', { name: /^Notifiche/ }).click();
  await expect(luca.getByRole('heading', { name: '1 segnale da gestire' })).toBeVisible();

  await loseReply(luca, 'manage_notification_inbox');
  await luca.getByRole('button', { name: 'Apri richiesta' }).click();
  // The card counts as read although the reply was lost, but the page stays where it is. The
  // second tap then opens the request, so a card that is already read must still lead there.
  await expect(isUnread(cards(luca))).toHaveCount(0);
  await expect(luca).toHaveURL(/Notifiche/);

  await luca.getByRole('button', { name: 'Apri richiesta' }).click();
  await expect(luca).toHaveURL(/Network\?view=received/);
  await expect(luca.getByRole('listitem').filter({ hasText: 'Sara Conti' })).toBeVisible();
});

test('a comment leads to its post, and back', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Notifiche' });
  await page.getByRole('button', { name: 'Apri post' }).first().click();
  await expect(page).toHaveURL(/\/Post\?id=/);
  await expect(page.getByRole('article').first()).toBeVisible();
  await press(page, 'Torna alla schermata precedente');
  await expect(page).toHaveURL(/\/Notifiche/);
});

test('messages, payments, references and confirmations open what they speak of', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Notifiche' });
  const open = async (action: string) => {
    await cards(page).getByRole('button', { name: action }).first().click();
  };
  // Waiting for the address keeps the next tap from landing on the page that is being left.
  const back = async () => {
    await page.goBack();
    await expect(page).toHaveURL(/\/Notifiche/);
  };
  await open('Apri accordo');
  await expect(page.getByRole('dialog')).toContainText('Conferma somma ricevuta');
  // The dialog is closed before going back, as are the confirmations further down.
  await press(page, 'Chiudi');
  await back();
  await open('Apri conversazione');
  await expect(page.getByRole('log', { name: 'Messaggi' })).toBeVisible();
  await back();
  await open('Apri conferma');
  await expect(page.getByRole('heading', { name: 'Conferme ricevute' })).toBeVisible();
  await press(page, 'Chiudi conferme');
  await back();
  await open('Apri referenza');
  await expect(page.getByRole('tab', { selected: true })).toHaveText(/Da scrivere|Richieste/);
});

test('a request to a company opens under that company, also from a system notification', async ({
  world,
}) => {
  await askCompany(world, 'sara', { message: 'Buongiorno!' });
  // The page acts for the company from the start, since the request was addressed to it and not to
  // Giulia.
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Notifiche' });
  await cards(page).getByRole('button', { name: 'Apri richiesta' }).first().click();
  const request = page.getByRole('article', { name: 'Richiesta di Sara Conti' });
  await expect(request).toContainText('Buongiorno!');

  const isForAnother = page.getByText('Questa notifica è per un altro profilo.');
  // What the page hears when a system notification has brought it to the front.
  await page.evaluate(() => {
    const data = {
      type: 'VeskPushNotificationOpen',
      context_type: 'worker',
      context_id: 'another',
    };
    // A made-up message stands in for the service worker, as a test cannot tap a notification of
    // the system. Its context id belongs to nobody here, so the page has to say that it is for
    // another profile.
    navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data }));
  });
  await expect(isForAnother).toBeVisible();

  // The id comes last, so the same link serves for the right company and for an unknown one.
  const link = '/GestioneAzienda?manage=inbound&pushContextType=company&pushContextId=';
  await page.goto(new URL(link + world.companyOf('Ferrero Legno').context_id, page.url()).href);
  await expect(request).toContainText('Buongiorno!');
  await page.goto(new URL(`${link}another`, page.url()).href);
  await expect(isForAnother).toBeVisible();
  // After the refusal the address has lost the parameters of the link.
  await expect(page).toHaveURL(/\/Notifiche$/);
});

test('swipes read and archive, another tab follows, and the history keeps it', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', path: '/Notifiche' });
  const first = cards(page).first();
  await expect(isUnread(first)).toBeAttached();
  const other = await page.context().newPage();
  await other.goto(page.url());
  // The second tab must have shown an unread card, or the later count of zero would prove nothing.
  await expect(isUnread(cards(other).first())).toBeAttached();
  const count = await cards(page).count();
  // What was archived before the test is counted too, because the history shows it along with the
  // rest.
  const settled = world.backend.db.all(
    'SELECT 1 FROM notification WHERE recipient_context_id = ? AND archived_at IS NOT NULL',
    world.as('marco').workerId,
  );

  // A pull of 30 pixels is too short to uncover the button; one of 70 is enough.
  await pull(page, first, 30);
  await expect(first.getByRole('button', { name: 'Letto', exact: true })).toBeHidden();
  await pull(page, first, 70);
  await first.getByRole('button', { name: 'Letto', exact: true }).click();
  await expect(isUnread(cards(other).first())).toHaveCount(0);

  // No card moves before the page has heard of it too.
  await expect(page.getByRole('button', { name: 'Aggiorna notifiche' })).toBeEnabled();
  // With a mouse, which may leave the card while it drags.
  const { y } = (await first.boundingBox())!;
  await page.mouse.move(250, y + 50);
  await page.mouse.down();
  // The mouse goes 150 pixels to the left and ends 20 above the top of the card, so the drag must
  // go on outside it.
  await page.mouse.move(100, y - 20, { steps: 5 });
  await page.mouse.up();
  await first.getByRole('button', { name: 'Archivia', exact: true }).click();
  await expect(cards(page)).toHaveCount(count - 1);
  await press(page, 'Cronologia');
  // The history holds the cards still in the inbox as well as the archived ones. With 6 cards at
  // first and 2 archived earlier it shows 8, whichever of them was archived just now.
  await expect(page.getByText('Cronologia · sola lettura')).toHaveCount(count + settled.length);

  await press(other, 'Letti');
  await press(page, 'In arrivo');
  // A list that is still empty would also have no unread cards, so one card has to be seen first.
  await expect(first).toBeVisible();
  await expect(isUnread(cards(page))).toHaveCount(0);
});

test('notices pressed quickly one after the other all follow, also around a refusal', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Notifiche' });
  // The first few stand before the others.
  await expect(cards(page).nth(10)).toBeAttached();
  const count = await cards(page).count();
  const act = (place: number, name: string | RegExp) =>
    cards(page).nth(place).getByRole('button', { name }).click();
  // The buttons used below appear on a card once its actions are open, so the first six are opened
  // beforehand.
  for (const place of [0, 1, 2, 3, 4, 5]) await act(place, 'Gestisci notifica');

  // The refusal is meant for requests whose body contains "mark_, and for one of them, so the
  // archiving around it goes through.
  await failCall(page, 'manage_notification_inbox', { only: '"mark_', status: 409, times: 1 });
  const release = await holdCall(page, 'manage_notification_inbox');
  await act(0, 'Archivia notifica');
  await act(1, 'Archivia notifica');
  await act(5, /^Segna/);
  await act(2, 'Archivia notifica');
  await act(3, 'Archivia notifica');
  // While the calls are held no card leaves, so places 0 to 3 still point at four different cards
  // when they are pressed.
  await expect(cards(page)).toHaveCount(count);
  release();
  // Four cards were archived and one mark was refused: from 12 cards, 8 remain. The refusal in the
  // middle must not stop the two archivings pressed after it.
  await expect(cards(page)).toHaveCount(count - 4);
  await expect(alert(page)).toBeVisible();
});

test('offline the list stays; a switch of context under a tap opens nothing', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Notifiche' });
  const open = page.getByRole('button', { name: /Apri (?:richiesta|collegamenti)/ }).first();
  await expect(open).toBeAttached();
  await setOffline(page);
  await open.click();
  await expect(page.getByText('Sei offline.')).toBeVisible();
  await expect(open).toBeAttached();
  await setOffline(page, false);
  // Both notices have to go before the next part, so that the page is online again when the call
  // is held.
  await expect(alert(page)).toBeHidden();
  await expect(page.getByText('Aggiornamenti in tempo reale non disponibili')).toBeHidden();

  const release = await holdCall(page, 'manage_notification_inbox');
  await open.click();
  // The tap is still waiting for its reply when the page and then the acting profile change. The
  // late reply belongs to the former profile and may not lead anywhere.
  await navigate(page, '/Home');
  await actAs(page, 'Ferrero Legno');
  release();
  await page.getByRole('button', { name: /^Notifiche/ }).click();
  await expect(cards(page).first()).toBeVisible();
  // Checked last, after the company's cards have loaded, so that a late jump would have had time
  // to happen.
  await expect(page).not.toHaveURL(/Network/);
});
