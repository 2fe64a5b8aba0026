/*
 * Runs the text rules through whole commands: writing that shows nothing is refused, and marks
 * that turn the direction of writing stay out of names and titles. The second test covers both
 * ends, what is stored on saving and what others are shown of a name already stored.
 */
import { expect, it } from 'vitest';
import { openConversation } from './chat/conversations.ts';
import { openPeople } from './posts/people.fixtures.ts';
import { addReview, changeReview } from './reviews.ts';

it('refuses a post, comment or message that shows nothing', async () => {
  const { person, befriend, command } = await openPeople();
  const [sara, marco] = [await person('sara'), await person('marco')];
  befriend(sara, marco);
  const conversation_id = command((tools) => openConversation(tools, sara.party, marco.party));
  const { id: post_id } = await marco.publish({});
  const client_id = crypto.randomUUID();
  // Gives the results for a post, a comment and a message in that order, so one expectation covers
  // the three.
  const written = async (content: string) => [
    await sara.publish({ content }),
    await sara.act('manage_post_comment', { action: 'create', post_id, client_id, content }),
    await sara.act('manage_chat_messages', { action: 'send', conversation_id, client_id, content }),
  ];
  // Three characters long, yet none of them can be seen: a rule on length alone would let this
  // pass.
  expect(await written('\u200b\u2060\u3164')).toEqual([400, 400, 400]);
  // One blank option is enough to refuse the poll, though the other can be read.
  const poll = { question: 'Quale?', options: ['Pane', '\u3164'] };
  expect(await sara.publish({ poll })).toBe(400);
  expect(await written('👍🏽')).toEqual([expect.anything(), expect.anything(), expect.anything()]);
});

it('takes no name that turns the direction of writing, and shows a stored one without', async () => {
  const { person, command, db } = await openPeople();
  const [chiara, marco] = [await person('chiara'), await person('marco')];
  const name = '\u202eMarco\u202c\nBellandi';
  const save = (full_name: string) =>
    marco.act('update_worker_profile_core', {
      patch: { full_name },
    });
  expect(await save(name)).toBe(400);
  // Unlike the full name, a job title with such marks is accepted and cleaned on saving. The
  // description keeps its line break.
  const title = '\u202eFornaio\u202c';
  const patch = { job_title: title, work_experiences: [{ title, description: 'Pane\ne dolci' }] };
  await marco.act('update_worker_profile_core', { patch });
  const saved = JSON.stringify(await marco.act('get_worker_profile_editor_data', {}));
  expect(saved).toContain('"title":"Fornaio","description":"Pane\\ne dolci"');
  expect(saved).toContain('"job_title":"Fornaio"');

  // Written straight to the table, past the check that has just refused this name, to stand for a
  // row that already holds it.
  db.update('worker', marco.party.id, { full_name: name });
  command((tools) => {
    const sides = { author: marco.party, recipient: chiara.party };
    const id = addReview(tools, { ...sides, rating: 5, review_text: 'Bene.' });
    changeReview(tools, id, { status: 'approved', publication_selected: true });
  });
  const shownName = async () => (await chiara.act('get_profile_reviews', {})).items[0].author.name;
  expect(await shownName()).toBe('Marco Bellandi');
  // Nothing is left of this name once the mark is gone, so a general word takes its place.
  db.update('worker', marco.party.id, { full_name: '\u202e' });
  expect(await shownName()).toBe('Utente');
});
