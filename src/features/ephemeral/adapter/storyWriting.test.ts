/*
 * Tests one race through the whole creator: a list of drafts is asked for first and answered last,
 * with two saves in between. The second save fails without a clear outcome, and its repetition
 * shows what the late list has changed.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { acting, idOf, storyRow } from './content.fixtures.ts';
import { createEphemeralCreator, type CreatorOptions } from './creator.controller.ts';

it('a list that was slow neither brings back an older revision nor drops a save without an answer', async () => {
  const draft = storyRow(1, { state: 'draft' });
  let answer = (_page: object) => {};
  // Stays open until the test calls `answer`, which puts the list's arrival after both saves.
  const listDrafts = () => new Promise<object>((resolve) => (answer = resolve));
  const saveDraft = vi.fn();
  const creator = createEphemeralCreator({
    storyService: { listDrafts, saveDraft },
    reelService: {},
    binding: { accountId: acting.expected_account_id, scope: acting },
    isCurrent: () => true,
  } as unknown as CreatorOptions);
  const save = (caption: string) => creator.saveStoryDraft({ caption }, draft);
  const sent = () => saveDraft.mock.lastCall![0];

  const listing = creator.listStoryDrafts();
  saveDraft.mockResolvedValueOnce({ id: idOf(1), revision: 2 });
  await save('Pane');
  saveDraft.mockRejectedValueOnce(createBackendError(503));
  await expect(save('Pane caldo')).rejects.toThrow('non disponibile');
  const { command_id } = sent();
  answer({ items: [draft] });
  await listing;
  saveDraft.mockResolvedValueOnce({ id: idOf(1), revision: 3 });
  await save('Pane caldo');
  // The same `command_id` shows that the unanswered save is repeated and not replaced; revision 2
  // is the one that the first save confirmed, not the late list's.
  expect(sent()).toMatchObject({ command_id, expected_revision: 2 });
});
