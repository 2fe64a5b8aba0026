/*
 * Sends a visitor's like or save of one post and reports how each is going. Both have their own
 * held command, so a pending like does not hold up a save. The flags and the count are read from
 * the stream, and a confirmed receipt is written back there, which in turn renews this snapshot.
 */
import { createHeldCommand } from '#core/data/heldCommand.ts';
import { refusedWrite } from '#core/data/refusals.ts';
import type {
  ProfileAction,
  ProfileInteraction,
} from '#features/posts/interactions/profileInteraction.records.ts';
import { derivedFrom, isForbidden, type PostBinding, statusOf } from './binding.controller.ts';
import type { FlagCommand, InteractionReceipt } from './receipts.records.ts';

/** A visitor's like and save of one post. The two are independent; what they show is the stream's. */
export function createProfilePostInteractionController(binding: PostBinding, grant_epoch: string) {
  const { posts, stream, post, canAct } = binding;
  const heldCommand = () =>
    createHeldCommand<FlagCommand, InteractionReceipt>({
      send: posts.setFlag,
      isRefusal: refusedWrite({ except: [400, 410, 413, 422] }),
      // A forbidden refusal reads the posts again, as the visitor's right comes with the post.
      onSettled(outcome) {
        if (outcome.end === 'done') stream.confirm(outcome.reply);
        else if (outcome.end === 'refused' && isForbidden(outcome.error)) void stream.refresh();
      },
    });
  const commands = { like: heldCommand(), save: heldCommand() };
  const stopListening = stream.onReread(() => {
    for (const command of Object.values(commands)) command.dismiss();
  });
  // Falls back to the post from the binding when the stream no longer lists it.
  const current = () => stream.find(post.id) ?? post;

  // A rejected command counts as idle, so the same action can be requested again.
  function actionOf(action: ProfileAction) {
    const status = statusOf(commands[action].getSnapshot());
    return { status: status === 'rejected' ? 'idle' : status } as const;
  }

  // Flags that are null or absent read as false and a missing count as 0. One forbidden action
  // blocks both.
  const store = derivedFrom([stream, commands.like, commands.save], () => {
    const { is_liked, is_saved, likes_count } = current();
    const actions = { like: actionOf('like'), save: actionOf('save') };
    return {
      liked: is_liked === true,
      saved: is_saved === true,
      likes_count: likes_count ?? 0,
      blocked: Object.values(actions).some(({ status }) => status === 'forbidden'),
      actions,
    };
  });
  const mayWrite = () => canAct() && !store.getSnapshot().blocked;

  const controller: ProfileInteraction = {
    ...store,
    // Takes the wished state, not a toggle. With like_revision at 4, a like is sent with
    // expected_revision 4 and a new mutation_id. A second request for the same action returns
    // false until the first has settled, and true means confirmed.
    async requestDesired(action, desired) {
      const { interaction } = current();
      if (!mayWrite() || actionOf(action).status !== 'idle' || !interaction) return false;
      const { end } = await commands[action].give({
        action,
        desired,
        post_id: post.id,
        grant_epoch,
        mutation_id: crypto.randomUUID(),
        expected_revision: interaction[`${action}_revision`],
      });
      return end === 'done';
    },
    // Repeats the held command, so no new mutation_id is made here.
    retry: (action) => mayWrite() && commands[action].repeat(),
    refresh: () => stream.refresh(),
  };
  return Object.freeze({
    ...controller,
    dispose() {
      stopListening();
      for (const command of Object.values(commands)) command.dispose();
    },
  });
}
