/*
 * Checks that four operations of the workflow refuse a blank account before the client sends
 * anything, and send one request each once the account is named. The commands drive the cases, and
 * the replies under the same names feed the fake client.
 */
import { expect, it } from 'vitest';
import { fakeClient } from '#backend/caller.fixtures.ts';
import type { BackendClient } from '#backend/client.records.ts';
import { idOf, sampleReplies } from '#features/posts/adapter/replies.fixtures.ts';
import { createPostWorkflowFromClient } from './postWorkflow.adapter.ts';

const account = { expected_account_id: 'me' };
const scope = { context_type: 'worker', context_id: idOf(1), ...account };
const image = { id: idOf(2), post_id: idOf(3) };
type Operation = 'getPostUrl' | 'getCommentUrl' | 'delete' | 'getMentionSupport';
const commands: Record<Operation, object> = {
  getPostUrl: { ...image, ...account },
  getCommentUrl: { ...image, comment_id: idOf(4), ...account },
  delete: { post_id: idOf(3), expected_revision: 1, ...scope },
  getMentionSupport: scope,
};
const { mediaAddress, doneReply, mentionCapabilities } = sampleReplies;
const replies = {
  getPostUrl: mediaAddress,
  getCommentUrl: mediaAddress,
  delete: doneReply,
  getMentionSupport: mentionCapabilities,
};

it.each(Object.entries(commands))('%s is sent for a known account only', async (name, command) => {
  const { client, sent } = fakeClient(() => ({ data: replies[name as Operation] }));
  const workflow = createPostWorkflowFromClient(client as BackendClient);
  const call = workflow[name as Operation] as (command: object) => Promise<unknown>;
  // A space is a string of length 1, so this case needs the rule that an account holds some
  // visible character; an empty string would not show it.
  await expect(call({ ...command, expected_account_id: ' ' })).rejects.toMatchObject({
    code: 'POST_EDITOR_SCOPE_REQUIRED',
  });
  // Has to be read before the valid call below, which adds its own request to the same list.
  expect(sent).toEqual([]);
  await call(command);
  expect(sent).toHaveLength(1);
});
