/*
 * Puts a table of wishes through the same troubles: a like, a place in the Radar, a hidden message
 * and a star. For each wish one test loses replies and expects no complaint, and another drops
 * calls, expects the complaint and presses again. Two of the wishes are also made offline. Each
 * entry brings its own path, press and sign of success, so the tests need to know nothing about
 * the single wish.
 */
import { act, conversationOf, message } from '../chat/conversationSteps.ts';
import {
  dropCall,
  expect,
  loseReply,
  type Page,
  type Person,
  setOffline,
  test,
  type World,
} from '../harness/index.ts';

/** Something that is switched on and off, and may therefore be asked for twice. */
interface Wish {
  as: Person;
  open(world: World): Promise<string>;
  /**
   * Called again after a failure, so it must find its control under the same name as the first
   * time.
   */
  give(page: Page): Promise<unknown>;
  procedure: string;
  /**
   * Passed on with the procedure to narrow the trouble; the like does without it.
   */
  only?: string;
  complaint: string;
  /** Waits until it shows that it holds. */
  holds(page: Page): Promise<void>;
}

/**
 * The message is written before the visit, so it is already there when the page opens.
 */
async function openMessage(world: World): Promise<string> {
  const { path, write } = await conversationOf(world, 'sara', 'marco');
  await write('Alle sette al forno');
  return path;
}

const wishes: Record<string, Wish> = {
  'a like': {
    as: 'sara',
    open: async () => '/Home',
    give: (page) => page.getByRole('button', { name: 'Metti like' }).first().click(),
    procedure: 'manage_post_like',
    complaint: "Errore nell'aggiornare il like",
    holds: (page) =>
      expect(page.getByRole('button', { name: 'Rimuovi like' }).first()).toBeVisible(),
  },
  'a place in the Radar': {
    as: 'marco',
    open: async () => '/@saraconti',
    give: (page) => page.getByRole('button', { name: 'Radar', exact: true }).click(),
    procedure: 'manage_follow_radar',
    only: '"add"',
    complaint: 'Radar non disponibile',
    holds: (page) => expect(page.getByRole('button', { name: 'Nel Radar' })).toBeVisible(),
  },
  'a message that is to go': {
    as: 'marco',
    open: openMessage,
    give: (page) => act(page, 'Alle sette al forno', 'Elimina per me'),
    procedure: 'manage_chat_preferences',
    only: '"hide_message"',
    complaint: 'Eliminazione non confermata.',
    holds: (page) => expect(message(page, 'Alle sette al forno')).toHaveCount(0),
  },
  'a star on a message': {
    as: 'marco',
    open: openMessage,
    give: (page) => act(page, 'Alle sette al forno', 'Importante'),
    procedure: 'manage_chat_message_actions',
    only: '"set_important"',
    complaint: 'Azione messaggio non disponibile.',
    holds: (page) =>
      expect(message(page, 'Alle sette al forno').getByLabel('Importante')).toBeVisible(),
  },
};

for (const [name, wish] of Object.entries(wishes)) {
  const { as, procedure, give, holds } = wish;
  // Without `only` the spread adds nothing, not even an undefined key.
  const trouble = { times: 2, ...(wish.only && { only: wish.only }) };
  const complaint = (page: Page) => page.getByText(wish.complaint);

  test(`nobody complains of ${name} that holds, whatever became of its replies`, async ({
    world,
  }) => {
    const page = await world.visit({ as, path: await wish.open(world) });
    await loseReply(page, procedure, trouble);
    await give(page);
    // This has to come first: right after the press no complaint could have appeared yet, and the
    // check below would pass too early.
    await holds(page);
    await expect(complaint(page)).toBeHidden();
  });

  test(`the complaint about ${name} goes with the next press that succeeds`, async ({ world }) => {
    const page = await world.visit({ as, path: await wish.open(world) });
    await dropCall(page, procedure, trouble);
    await give(page);
    // The complaint must have been seen, or its absence at the end would prove nothing.
    await expect(complaint(page)).toBeVisible();
    await give(page);
    await holds(page);
    await expect(complaint(page)).toBeHidden();
  });
}

// These names are keys of `wishes`. One that is renamed there must be renamed here too, or the
// lookup below yields undefined.
for (const name of ['a place in the Radar', 'a star on a message']) {
  test(`${name} that is wished for without a network is not complained of once it is back`, async ({
    world,
  }) => {
    const { as, open, give, complaint } = wishes[name]!;
    const page = await world.visit({ as, path: await open(world) });
    const notice = page.getByText('Sei offline.').filter({ visible: true });
    await setOffline(page);
    await give(page);
    await expect(notice).toBeVisible();
    await setOffline(page, false);
    // Waits until the page has noticed the network before it looks for a complaint.
    await expect(notice).toBeHidden();
    await expect(page.getByText(complaint)).toBeHidden();
  });
}
