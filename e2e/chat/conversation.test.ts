/*
 * Follows a conversation between two workers through the faults and interruptions of daily use:
 * lost replies, no network, a hidden tab, refusals, older pages, search and the keyboard of a
 * phone. Most tests get a conversation from `conversationOf`, open its path and act through the
 * shared steps, which find messages by their text. Where delivery matters, a second page or tab
 * shows what the backend really passed on, since the sender's own page could show a message before
 * it is stored. Held, lost and failed calls are put in place right before the action that they
 * concern.
 */
import {
  desktop,
  expect,
  failCall,
  holdCall,
  loseReply,
  openPhoneShell,
  press,
  setHidden,
  setOffline,
  swipe,
  test,
} from '../harness/index.ts';
import { changeConnection } from '../network/steps.ts';
import {
  act,
  conversationOf,
  field,
  log,
  message,
  messages,
  send,
  sendButton,
} from './conversationSteps.ts';

test('two people write, see each other type and read, and answer', { tag: '@sparing' }, async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const [giulia, marco] = await Promise.all([
    world.visit({ as: 'giulia', path }),
    world.visit({ as: 'marco', path, size: desktop }),
  ]);
  await expect(message(marco, 'Ti va bene?').getByLabel('Letto')).toBeVisible();
  await expect(field(giulia)).toBeInViewport({ ratio: 1 });

  // The sign of typing passes quickly, so one check could miss it. Each round types another dot
  // and looks for 1.5 seconds. `send` replaces the dots later, because it fills the field anew.
  await expect(async () => {
    await field(giulia).pressSequentially('.');
    await expect(marco.getByText('Sta scrivendo…')).toBeVisible({ timeout: 1500 });
  }).toPass();
  // Playwright lets every page believe that it has the focus. Marco's must believe that it has
  // lost it, or the message would be read on arrival and never rest at "Consegnato".
  await marco.evaluate(() => {
    document.hasFocus = () => false;
    dispatchEvent(new Event('blur'));
  });
  await send(giulia, 'Va bene **giovedì**\ne anche venerdì');
  // The asterisks turn into bold type, so the message is found by its text without them.
  await expect(message(marco, 'Va bene giovedì').locator('strong')).toHaveText('giovedì');
  await expect(message(giulia, 'Va bene giovedì').getByLabel('Consegnato')).toBeVisible();
  await expect(field(giulia)).toBeFocused();
  await expect(field(giulia)).toHaveValue('');
  // Loading the page again drops the replaced `hasFocus`, so Marco is looking once more and the
  // message becomes read.
  await marco.reload();
  await expect(message(giulia, 'Va bene giovedì').getByLabel('Letto')).toBeVisible();

  await act(marco, 'Va bene giovedì', 'Rispondi');
  await expect(field(marco)).toBeFocused();
  await marco.keyboard.type('A giovedì allora');
  // The message is sent from the button with the keyboard, not with Enter in the field.
  await sendButton(marco).press('Enter');
  const answer = message(giulia, 'A giovedì allora');
  // The quote inside the answer also carries the second line of the message.
  await expect(answer.getByRole('button', { name: /e anche venerdì/ })).toBeInViewport();

  const { x, y } = (await answer.locator('.ql-chat-text').boundingBox())!;
  // The finger moves 80 pixels to the right, from 30 to 110 past the left edge of the text, at a
  // constant height so that it is not taken for scrolling.
  await swipe(
    giulia,
    [30, 60, 110].map((along) => ({ x: x + along, y: y + 8 })),
  );
  await expect(giulia.getByRole('button', { name: 'Annulla risposta' })).toBeVisible();
});

test('a message is sent once through a lost reply, an outage and a hidden tab', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path });
  // The second tab has no part in the sending, so what appears there has come through the backend.
  const tab = await page.context().newPage();
  await tab.goto(path);
  await expect(message(page, 'Ti va bene?')).toBeVisible();
  await expect(message(tab, 'Ti va bene?')).toBeVisible();

  // Loading messages uses the same call, so the quoted action confines the loss to sending.
  await loseReply(page, 'manage_chat_messages', { only: '"send"' });
  await send(page, 'Risposta persa');
  await expect(page.getByText('Invio non confermato.')).toBeVisible();
  // The first attempt may have been stored already, so this one must not create a second message.
  // The counts at the end prove it.
  await press(page, 'Riprova invio');
  await expect(field(page)).toHaveValue('');

  await setOffline(page);
  await send(page, 'Senza rete');
  await expect(page.getByText('In attesa della rete')).toBeVisible();
  // A message that waits for the network has left the field, unlike the unconfirmed one above.
  await expect(field(page)).toHaveValue('');
  await setOffline(page, false);
  await expect(message(tab, 'Senza rete')).toBeVisible();

  let release = await holdCall(page, 'manage_chat_messages');
  await send(page, 'Scheda nascosta');
  await expect(page.getByText('Invio in corso…')).toBeVisible();
  // The tab is hidden while the request is still held, so the answer arrives with nobody looking.
  await setHidden(page);
  release();
  await expect(message(tab, 'Scheda nascosta')).toBeVisible();
  await setHidden(page, false);
  await expect(field(page)).toHaveValue('');

  release = await holdCall(page, 'manage_chat_messages');
  await send(page, 'Il primo');
  // The keyboard types wherever the focus is, which `send` must have left in the field. On
  // confirmation just the sent text goes, and what was added behind it stays.
  await page.keyboard.type('e il secondo');
  release();
  await expect(field(page)).toHaveValue('e il secondo');

  // Exactly one of each, in both tabs: none was lost and no retry made a copy.
  for (const text of ['Risposta persa', 'Senza rete', 'Scheda nascosta', 'Il primo']) {
    await expect(message(page, text)).toHaveCount(1);
    await expect(message(tab, text)).toHaveCount(1);
  }
});

test('a refused message comes back, and a removed connection keeps the history', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'marco', 'sara');
  const page = await world.visit({ as: 'marco', path });
  // The history is there before the fault is set, as loading uses the same call.
  await expect(messages(page).last().locator('time')).toBeVisible();
  const json = { code: 'PT400', message: 'refused' };
  // Only a request with this text is refused, so the next message goes through without a repair.
  await failCall(page, 'manage_chat_messages', { status: 400, json, only: 'Rifiutato' });
  await send(page, 'Rifiutato');
  await expect(page.getByText(/^Messaggio non inviato/)).toBeVisible();
  // The text returns to the field, where the writer can change it and try again.
  await expect(field(page)).toHaveValue('Rifiutato');
  await send(page, 'Accettato');
  await expect(message(page, 'Accettato')).toBeVisible();

  // An unsent draft is left in the field, to see that losing the connection does not wipe it.
  await field(page).fill('Stavo scrivendo');
  await changeConnection(world, 'remove', 'sara', 'marco');
  await expect(page.getByRole('button', { name: /^Sara Conti.*Scollegato/ })).toBeVisible();
  await expect(message(page, 'Con piacere')).toBeVisible();
  await expect(field(page)).toHaveValue('Stavo scrivendo');
  // It can be selected and copied, but goes nowhere.
  await expect(field(page)).toBeEnabled();
  await expect(field(page)).not.toBeEditable();
  await expect(sendButton(page)).toBeDisabled();
});

test('an answer outlives the message that it answered', async ({ world }) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path });
  await world.settle();
  await act(page, 'Ti va bene?', 'Rispondi');
  await field(page).fill('Benissimo');
  await act(page, 'Ti va bene?', 'Elimina per me');
  // The message must be gone before the answer is sent, or the order that matters here would not
  // be tested.
  await expect(message(page, 'Ti va bene?')).toHaveCount(0);
  await sendButton(page).click();
  await expect(message(page, 'Benissimo')).toBeVisible();
});

test('the next message answers the one that was chosen while the last was on its way', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'marco', 'giulia');
  const page = await world.visit({ as: 'giulia', path });
  await expect(message(page, 'Ti va bene?')).toBeVisible();
  await act(page, 'Ti va bene?', 'Rispondi');
  // The first answer is held on its way, so the next choice falls between its sending and its
  // confirmation.
  const release = await holdCall(page, 'manage_chat_messages');
  await send(page, 'Benissimo');
  await expect(page.getByText('Invio in corso…')).toBeVisible();
  await act(page, 'Bellissima!', 'Rispondi');
  // Choosing an answer moves the focus, so the cursor is put behind the text that is still being
  // sent.
  await field(page).press('End');
  await field(page).pressSequentially(' In vetrina');
  release();
  await expect(field(page)).toHaveValue('In vetrina');
  await sendButton(page).click();
  // `message` looks for the message's own text, while this check reads the whole element, quote
  // included. Each answer must keep the quote it was given.
  await expect(message(page, 'In vetrina')).toContainText('Bellissima!');
  await expect(message(page, 'Benissimo')).toContainText('Ti va bene?');
  await expect(page.getByRole('button', { name: 'Annulla risposta' })).toHaveCount(0);
});

test('whoever scrolls up stays there, also when older messages come before the page has noticed', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'chiara', 'giulia');
  const page = await world.visit({ as: 'giulia', path });
  await expect(messages(page).last()).toBeInViewport();
  await world.settle();
  // Everything happens in one task of the page. Setting `scrollTop` reports its scroll only later,
  // so the click is handled while listeners still believe that the list is at its end.
  await log(page).evaluate((list) => {
    const buttons = [...list.querySelectorAll('button')];
    list.scrollTop = 0;
    buttons.find(({ textContent }) => textContent === 'Carica messaggi precedenti')!.click();
    // Too busy to report the scroll before the reply is there.
    const begun = performance.now();
    while (performance.now() - begun < 300);
  });
  await expect(messages(page)).toHaveCount(60);
  // A page that still thought itself at the end would jump to the newest message and leave this
  // one out of sight.
  await expect(message(page, 'Lo dicevo io')).toBeInViewport();
});

test('older pages and the reading position outlast new messages', async ({ world }) => {
  // `write` sends as Chiara, so to Giulia these are messages from the other side.
  const { path, write } = await conversationOf(world, 'chiara', 'giulia');
  const page = await world.visit({ as: 'giulia', path });
  await expect(messages(page).last()).toBeInViewport();
  const repair = await failCall(page, 'manage_chat_messages');
  await press(page, 'Carica messaggi precedenti');
  await expect(log(page).getByRole('alert')).toContainText('Caricamento non riuscito');
  await repair();

  const reading = message(page, 'Lo dicevo io');
  await press(page, 'Carica messaggi precedenti');
  await expect(messages(page)).toHaveCount(60);
  await expect(reading).toBeInViewport();
  // The height in the window is rounded, because a layout can differ by a fraction of a pixel
  // without anything having moved.
  const place = async () => Math.round((await reading.boundingBox())!.y);
  const before = await place();
  // The new message makes the page read its conversations, which now fails, so the notice of
  // reconnection appears. The text being read may not shift for it.
  const reconnect = await failCall(page, 'manage_chat_conversations');
  await write('Ci sei?');
  await expect(page.getByRole('button', { name: /Riconnessione della chat…/ })).toBeVisible();
  expect(await place()).toBe(before);
  await reconnect();
  const jump = page.getByRole('button', { name: 'Vai agli ultimi messaggi' });
  // The new message arrives out of sight, so the button counts it: 60 loaded and one new make 61.
  await expect(jump).toHaveText('1');
  await expect(messages(page)).toHaveCount(61);
  expect(await place()).toBe(before);

  await setHidden(page);
  await expect(messages(page)).toHaveCount(0);
  await setHidden(page, false);
  // Hiding the tab emptied the list. All 61 must return, the older page among them, and the
  // position is polled because it is restored only after they are drawn.
  await expect(messages(page)).toHaveCount(61);
  await expect.poll(place).toBe(before);

  await loseReply(page, 'manage_chat_preferences');
  await act(page, 'Porta il laser', 'Elimina per me');
  // The deletion holds on the page although its reply was lost: 61 less one.
  await expect(messages(page)).toHaveCount(60);
  await jump.click();
  await expect(message(page, 'Ci sei?')).toBeInViewport();

  await press(page, 'Cerca nella conversazione');
  await page.keyboard.type('CERA');
  // Capitals find "cera" as well. The first of the two hits is in one message, and Shift+Enter
  // goes to the other.
  await expect(page.getByText('1/2', { exact: true })).toBeVisible();
  await expect(message(page, 'Che tono teniamo').locator('mark')).toBeInViewport();
  await page.keyboard.press('Shift+Enter');
  await expect(message(page, 'Ultima mano di cera')).toBeInViewport();
  await page.keyboard.press('Escape');
  await expect(log(page).locator('mark')).toHaveCount(0);
});

test('the field and the last message stay above the keyboard of the phone', async ({ world }) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'giulia', path, shell });
  await field(page).tap();
  await expect(field(page)).toBeFocused();
  // A browser on a desk has no such keyboard, so the shell announces one of 336 pixels.
  await shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight: 336 });
  const keyboardTop = page.viewportSize()!.height - 336;
  await expect
    .poll(async () => {
      const { y, height } = (await field(page).boundingBox())!;
      // The gap between the field and the keyboard. In a window 800 high, say, the keyboard would
      // begin at 464 and the field must end at 456.
      return Math.round(keyboardTop - y - height);
    })
    .toBe(8);
  await expect(messages(page).last()).toBeInViewport({ ratio: 1 });
});

test('a link to a page of the application opens it in place', async ({ world }) => {
  const { path, write } = await conversationOf(world, 'marco', 'giulia');
  const page = await world.visit({ as: 'giulia', path });
  // The link needs the origin of the running page, or it would lead out of the application.
  const { origin } = new URL(page.url());
  await write(`Conosci [Sara](${origin}/@saraconti)?`);
  // The mark lives in the document, so it survives a change of page within the application but not
  // a fresh load.
  await page.evaluate(() => void (document.body.dataset.mark = 'never reloaded'));
  await message(page, 'Conosci Sara?').getByRole('link', { name: 'Sara' }).click();
  await expect(page.getByRole('heading', { name: 'Sara Conti' })).toBeVisible();
  await expect(page.locator('body')).toHaveAttribute('data-mark', 'never reloaded');
  await page.goBack();
  await expect(message(page, 'Conosci Sara?')).toBeVisible();
});
