/*
 * These tests take the network page through requests, acceptances, blocks, removals and searches,
 * mostly with two people or two tabs open together. Calls are made to fail, hang or lose their
 * reply just before the press concerned, and the test then checks both what the page says and what
 * the other side sees. Where a test needs a state that would be slow to click together, it writes
 * to the backend before the page is opened.
 */
import { connect } from '../../local-backend/domain/network.ts';
import {
  expect,
  failCall,
  holdCall,
  loseReply,
  press,
  recordCalls,
  type Person,
  test,
  type World,
} from '../harness/index.ts';
import { feedPost, publishedPost } from '../composer/steps.ts';
import { bubble } from '../ephemeral/steps.ts';
import { askToConnect, changeConnection, pressIn, relation, rowOf } from './steps.ts';

test('a request whose reply was lost is made once, shows in the header and is accepted', async ({
  world,
}) => {
  const luca = await world.visit({ as: 'luca', path: '/Home' });
  // Waits for the stories to be there; on a page still loading, the missing bubble below would
  // prove nothing.
  await expect(luca.locator('[data-stories-section]')).toBeVisible();
  await expect(bubble(luca, /Sara/)).toBeHidden();
  const sara = await world.visit({ as: 'sara', path: '/Network' });
  await loseReply(sara, 'manage_network_command');
  const sent = recordCalls(sara, 'manage_network_command');
  await askToConnect(sara, 'Luca Gattuso');
  await expect(sara.getByText('Operazione non confermata.')).toBeVisible();
  // The page cannot know yet whether the request was made, so the views stay locked until the
  // operation is repeated.
  await expect(relation(sara, 'Inviate')).toBeDisabled();
  await press(sara, 'Riprova la stessa operazione');
  await expect(relation(sara, 'Inviate')).toHaveText('Inviate 1');
  // Exactly two calls with the same content. A retry that built a new command, with another
  // identifier for instance, would differ from `sent[0]`, and a single call would fail on the
  // length.
  expect(sent).toEqual([sent[0], sent[0]]);

  await luca.getByLabel('Collegamenti: 1 richiesta ricevuta').click();
  await pressIn(luca, 'Sara Conti', 'Accetta collegamento');
  await expect(luca.getByText('Non hai richieste di collegamento da valutare.')).toBeVisible();
  await expect(luca.getByLabel('richieste ricevute')).toBeHidden();
  await luca.goBack();
  // The bubble that was hidden at the start now shows, since Sara has become a connection.
  await expect(bubble(luca, /Sara/)).toBeVisible();
  await luca.goForward();
  await relation(luca, 'Collegamenti').click();
  await pressIn(luca, 'Sara Conti', 'Apri messaggi');
  await expect(luca).toHaveURL(/Messaggi\?/);
  await pressIn(sara, 'Luca Gattuso', 'Apri messaggi');
  // Both sides must land in one conversation, so the two addresses have to be equal.
  await expect(sara).toHaveURL(luca.url());
});

test('of two tabs that accept at once, one is told and goes on after a reload', async ({
  world,
}) => {
  const path = '/Network?view=received';
  const slow = await world.visit({ as: 'giulia', path });
  const quick = await world.visit({ as: 'giulia', path });
  // The acceptance from this tab is held back until `release()`, which lets the other tab be first
  // although it is pressed second.
  const release = await holdCall(slow, 'manage_network_command');
  await pressIn(slow, 'Davide Esposito', 'Accetta collegamento');
  await pressIn(quick, 'Davide Esposito', 'Accetta collegamento');
  // Waiting for the count to reach 0 proves that the quick acceptance went through before the slow
  // one is let go. Without it the order would be left to chance.
  await expect(relation(quick, 'Ricevute')).toHaveText('Ricevute 0');
  release();
  await expect(slow.getByText('Il Network è cambiato.')).toBeVisible();
  await press(slow, 'Ricarica Network');
  await relation(slow, 'Collegamenti').click();
  await expect(rowOf(slow, 'Davide Esposito')).toBeVisible();
});

test('a block ends the connection on both sides, and can be lifted', async ({ world }) => {
  // For all to read: one for his connections would go with the connection, block or no block.
  await publishedPost(world, 'marco', 'Cerchiamo una falegname');
  const marco = await world.visit({ as: 'marco', path: '/Network' });
  const sara = await world.visit({ as: 'sara', path: '/Home' });
  const post = feedPost(sara, 'Cerchiamo una falegname');
  await expect(post).toBeVisible();
  await sara.getByLabel(/^Collegamenti/).click();
  await relation(sara, 'Collegamenti').click();
  await expect(rowOf(marco, 'Sara Conti')).toBeVisible();
  // Refused once, so the next attempt reaches the backend. The two failures are to be told apart:
  // a refusal says that nothing was changed, while a lost reply offers to repeat the same block.
  await failCall(sara, 'manage_context_block', { status: 400, times: 1 });
  await pressIn(sara, 'Marco Bellandi', 'Blocca profilo');
  await press(sara, 'Blocca');
  await expect(sara.getByText('Blocco non modificato.')).toBeVisible();
  await loseReply(sara, 'manage_context_block');
  await pressIn(sara, 'Marco Bellandi', 'Blocca profilo');
  await press(sara, 'Blocca');
  await press(sara, 'Riprova lo stesso blocco');
  await expect(rowOf(sara, 'Marco Bellandi')).toBeHidden();
  await expect(rowOf(marco, 'Sara Conti')).toBeHidden();
  // Marco loses the connection, but the block is not listed on his side: it belongs to the one who
  // made it.
  await expect(relation(marco, 'Bloccati')).toHaveText('Bloccati 0');
  await sara.goBack();
  // Some post has to be visible first, as a feed that has not loaded yet would also count 0 for
  // Marco's.
  await expect(feedPost(sara, '').first()).toBeVisible();
  await expect(post).toHaveCount(0);
  await sara.goForward();

  await relation(sara, 'Bloccati').click();
  await pressIn(sara, 'Marco Bellandi', 'Sblocca profilo');
  await press(sara, 'Sblocca');
  await expect(sara.getByText('Non hai profili bloccati.')).toBeVisible();
});

/** More than a page, and all newer than whom the person knows already. */
function connectWithMany(world: World, login: Person): void {
  const id = world.as(login).workerId;
  // One command inserts the 70 workers and connects them, and they share the same creation time.
  // The names run from Collega 1 to Collega 70, so they do not match the people the tests search
  // for.
  world.backend.command((tools) => {
    for (let n = 1; n <= 70; n += 1) {
      const worker = { id: crypto.randomUUID(), full_name: `Collega ${n}`, created_at: tools.now };
      tools.db.insert('worker', worker);
      connect(tools, { type: 'worker', id }, { type: 'worker', id: worker.id });
    }
  });
}

test('a long list keeps its pages after a removal, and typing loses no letter', async ({
  world,
}) => {
  connectWithMany(world, 'admin');
  const page = await world.visit({ as: 'admin', path: '/Network' });
  const removals = page.getByLabel('Rimuovi collegamento');
  await press(page, 'Altri collegamenti');
  await expect(removals).toHaveCount(60);
  // Counted from zero, so this is the 46th of 60 rows. A list that went back to a shorter first
  // page after the removal would lose the place.
  await removals.nth(45).click();
  await press(page, 'Rimuovi');
  // 70 added and 2 known before make 72, less the one removed.
  await expect(relation(page, 'Collegamenti')).toHaveText('Collegamenti 71');
  // Still 60, not 59: the gap at the end is filled from the connections that were not shown yet.
  await expect(removals).toHaveCount(60);
  // The keyboard goes on from the row that took the place of the one that went.
  await expect(page.getByRole('listitem').nth(45)).toBeFocused();

  const reads = recordCalls(page, 'get_network_commands');
  const field = page.getByLabel('Cerca nella tua rete');
  // Sent together: on a busy machine a pause between two letters would be taken for the end.
  await field.focus();
  // Ten key presses are sent without waiting for one another. The field must end with the whole
  // text, even while results come in and redraw the list.
  await Promise.all(Array.from('Elena Marc', (letter) => page.keyboard.press(letter)));
  await expect(removals).toHaveCount(1);
  await expect(field).toHaveValue('Elena Marc');
  await expect(field).toBeFocused();
  // The filter catches each beginning of the name, from "E" to "Elena Marc". One read per letter
  // would give ten; two leave room for one early read besides the final one.
  expect(
    reads.filter((read) => JSON.stringify(read).includes('"search":"E')).length,
  ).toBeLessThanOrEqual(2);
});

test('who only reads for a company opens the conversations that there are', async ({ world }) => {
  const page = await world.visit({ as: 'irina', company: 'Ferrero Legno', path: '/Network' });
  await expect(relation(page, 'Collegamenti')).toHaveText('Collegamenti 4');
  await press(page, 'Apri messaggi');
  await expect(page.getByRole('log')).toContainText('Tre metri e venti per settanta.');
});

test('a name that one’s own network does not know is looked for among all', async ({ world }) => {
  connectWithMany(world, 'sara');
  const page = await world.visit({ as: 'sara', path: '/Network' });
  const everywhere = page.getByLabel('Cerca profili pubblici');
  // A digit in the label means that the connections have been read. Before that, the hidden field
  // below could be hidden just because the page is not ready.
  await expect(relation(page, 'Collegamenti')).toHaveText(/\d/);
  await expect(everywhere).toBeHidden();
  await page.getByLabel('Cerca nella tua rete').fill('Luca Gattuso');
  await expect(everywhere).toHaveValue('Luca Gattuso');
  await press(page, 'Cerca profili');
  await expect(page.getByRole('button', { name: 'Collega Luca Gattuso' })).toBeVisible();
  // By her trade, which the search among the own connections does not know.
  await everywhere.fill('falegname');
  await press(page, 'Cerca profili');
  // The public search does not leave out people she is connected with; it marks them instead of
  // offering a new request.
  await expect(rowOf(page, 'Giulia Ferrero')).toContainText('Già collegato');
});

test('whoever knows nobody yet is offered the search, also after closing it', async ({ world }) => {
  const { workerId } = world.as('luca');
  // Removes the connections in both directions, whether he asked or was asked; `?1` is bound once
  // and used twice.
  const own = 'DELETE FROM network_connection WHERE asker_id = ?1 OR asked_id = ?1';
  world.backend.db.run(own, workerId);
  const page = await world.visit({ as: 'luca', path: '/Network' });
  const everywhere = page.getByLabel('Cerca profili pubblici');
  await expect(everywhere).toBeVisible();
  // The search is open at first, so this click closes it. Typing a name below must open it again
  // with the words carried over.
  await page.getByText('Trovare nuovi collegamenti').click();
  await expect(everywhere).toBeHidden();
  await page.getByLabel('Cerca nella tua rete').fill('Sara Conti');
  await expect(everywhere).toHaveValue('Sara Conti');
  await expect(everywhere).toBeVisible();
});

test('two requests that have crossed show where they stand, without a hint', async ({ world }) => {
  // Without sockets the page gets no live word of Luca's request, so it has to learn of it from
  // the refusal of its own.
  const sara = await world.visit({ as: 'sara', path: '/Network', blockSockets: true });
  await sara.getByText('Trovare nuovi collegamenti').click();
  await sara.getByLabel('Cerca profili pubblici').fill('Luca Gattuso');
  await press(sara, 'Cerca profili');
  await expect(sara.getByRole('button', { name: 'Collega Luca Gattuso' })).toBeVisible();
  // Kept as the text to differ from, so the test does not depend on how many requests she starts
  // with.
  const before = (await relation(sara, 'Ricevute').textContent())!;

  // Made only after her button is on screen. Had it come earlier, the search could have shown his
  // request and there would be nothing to cross.
  await changeConnection(world, 'request', 'luca', 'sara');
  await press(sara, 'Collega Luca Gattuso');
  await expect(sara.getByText('Richiesta non inviata.')).toBeVisible();
  await expect(relation(sara, 'Ricevute')).not.toHaveText(before);
});
