/*
 * Keeps the marks of the newest messages listed and builds the commands of a message from them. A
 * listing starts when the ids change, when a mark may have changed, on `reload`, and when the
 * network returns after a failure. Its result decides whether `getMessageCommands` passes the
 * service on: before the first success and after a failure, only commands that need no backend are
 * offered. `getLocalCommands` never passes it.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { IsCurrent } from '#core/data/currency.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import type { ChatMessage } from '../sync/chat.records.ts';
import type { MessageActions, MessageMarks } from './messageActions.records.ts';
import {
  type ActionBinding,
  buildMessageCommands,
  type CommandHandlers,
  guardOf,
} from './messageCommands.controller.ts';

interface Options {
  service: MessageActions | null;
  binding: ActionBinding;
  messages: readonly ChatMessage[];
  ready: boolean;
  isReadOnly: boolean;
  on: Omit<CommandHandlers, 'changed'>;
}

/** Lists the marks of the last 100 messages. The last listing stands until the next has ended. */
export function useMessageActionCommands(options: Options) {
  const { service, binding, messages, ready, isReadOnly, on } = options;
  // Null means that no listing has succeeded yet, which differs from an empty map.
  const [marks, setMarks] = useState<ReadonlyMap<string, MessageMarks> | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const [changes, setChanges] = useState(0);
  // `listMessageActions` refuses more than 100 ids, so older messages have no marks here.
  const newest = messages.slice(-100).map(({ id }) => id);

  const list = useEffectEvent((isLatest: () => boolean) => {
    if (!service || newest.length === 0) return;
    // Joins two reasons to drop an answer: a newer listing has begun, or the conversation is no
    // longer the open one. Without the first, a slow old answer could overwrite a newer one.
    const isCurrent = () => isLatest() && binding.isCurrent();
    const guard = guardOf({ ...binding, isCurrent }, 'MESSAGE_ACTION_RUNTIME_RETIRED');
    service.listMessageActions({ ...binding.chat, message_ids: newest }, guard).then(
      ({ items }) => {
        if (!isCurrent()) return;
        setMarks(new Map(items.map((item) => [item.message_id, item])));
        setFailed(false);
      },
      () => isCurrent() && setFailed(true),
    );
  });
  // A text, because `newest` is a new array on every render and would restart the listing each
  // time. The counter forces one for unchanged ids: [["m1"],0] becomes [["m1"],1].
  const listing = ready ? JSON.stringify([newest, changes]) : null;
  useEffect(() => {
    if (!listing) return;
    let isLatest = true;
    list(() => isLatest);
    // Runs before the next listing starts and on unmount, so the answer still under way changes
    // nothing.
    return () => {
      isLatest = false;
    };
  }, [listing]);

  const changed = () => setChanges((count) => count + 1);
  useNetworkBack(hasFailed, changed);
  return {
    error: hasFailed,
    /** For display they stay through a failure, which only takes the commands away. */
    marks,
    reload: changed,
    /** `known` are the marks of a message that was opened from the pinned ones, and may be changed. */
    getMessageCommands: (message: ChatMessage, known?: MessageMarks, onKnownChanged = () => {}) =>
      buildMessageCommands(message, {
        binding,
        service: marks && !hasFailed ? service : null,
        marks: marks?.get(message.id) ?? known,
        isReadOnly,
        on: {
          ...on,
          // The listing covers only the newest messages, so a message opened from the pinned ones
          // may not be in it. Its owner is told as well, to renew the marks it passed as `known`.
          changed() {
            changed();
            onKnownChanged();
          },
        },
      }),
    /** Those that ask nothing of the backend. */
    getLocalCommands: (message: ChatMessage, isCurrent: IsCurrent) =>
      buildMessageCommands(message, {
        binding: { ...binding, isCurrent },
        service: null,
        marks: undefined,
        isReadOnly: true,
        on: { ...on, changed },
      }),
  };
}
