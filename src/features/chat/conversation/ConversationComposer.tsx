/*
 * Joins the text field to what a message can carry besides text: a reply, and a post or a job
 * link. The pickers write their choice into the kept `context`, and `send` reads it from there,
 * builds the content and hands it to the conversation's sender. Neither text nor context is
 * cleared here, since a sent message is settled only after its answer. Without the right to
 * message, or while locked, pickers close and typing is not published.
 */
import { useState } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { type KeptFormState } from '#ui/forms/useKeptForm.ts';
import { JobsIcon, NewsIcon } from '#ui/icons.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { SharedJobPicker } from '../actions/SharedJobPicker.tsx';
import { SharedPostPicker } from '../actions/SharedPostPicker.tsx';
import { ChatComposer } from '../composer/ChatComposer.tsx';
import { ComposerStrip } from '../composer/ComposerStrip.tsx';
import type { MessageContext } from '../composer/messageDraft.controller.ts';
import { maxMessageLength } from '../sync/chatCalls.records.ts';
import type { Conversation } from './useConversation.ts';

interface ComposerProps {
  conversation: Conversation;
  isForeground: boolean;
  /** What the message answers, and what it shares. */
  context: KeptFormState<MessageContext>;
}

/** The composer with what a message can point to: one post or one announcement. */
export function ConversationComposer({ conversation, isForeground, context }: ComposerProps) {
  const { runtime, binding, scope, state, commands, canMessage, locked } = conversation;
  const { chatService, postService, jobService, snapshot } = runtime;
  const { replyTo, reference } = context.values;
  const [picker, setPicker] = useState<'post' | 'job' | null>(null);
  const isLocked = !canMessage || locked;
  // Closed during render and not merely hidden, so that a picker does not reappear by itself once
  // the conversation is usable again.
  if (picker && (isLocked || !isForeground)) setPicker(null);

  // Replaces the whole reference, so a post and a job link never stand together: choosing a job
  // after a post leaves just `{ jobLink }`.
  function choose(chosen: typeof reference): void {
    context.change({ reference: chosen });
    setPicker(null);
  }

  // Text of nothing but spaces counts as not typing. A failed signal is ignored, because it must
  // not disturb the writing.
  function publishTyping(text: string): void {
    if (isLocked) return;
    const command = { ...binding.chat, is_typing: text.trim() !== '' };
    chatService.publishTyping(command, { expectedAccountId: binding.accountId }).catch(() => {});
  }

  // Returns whether the sender took the message, not whether it arrived; false means that nothing
  // was sent. The job link has no field of its own and travels as the last line: `Ciao ` with a
  // link becomes `Ciao`, a line break and the link. With no text, the link alone is the content.
  function send(text: string, file: File | null): boolean {
    const content = [text.trim(), reference?.jobLink].filter(Boolean).join('\n');
    // Measured after the link is added, so a text that fits by itself can still be too long here.
    if (characterCount(content) > maxMessageLength) {
      toast.error('Il messaggio è troppo lungo per aggiungere l’annuncio.');
      return false;
    }
    const references = {
      reply_to_id: replyTo?.id ?? null,
      shared_post_id: reference?.postId ?? null,
    };
    // Asked before anything else happens, so that a refused message neither ends the typing signal
    // nor starts a sending.
    if (!commands.sender.takes(content, file, references)) return false;
    // An empty text publishes `is_typing: false`, so the other side does not go on seeing someone
    // write.
    publishTyping('');
    void commands.sender.send(content, file, references);
    return true;
  }

  // Comes after `useState`, because React needs the same hooks at each render even if the role
  // changes.
  if (runtime.isReadOnly) {
    return (
      <p className="rounded-xl bg-sunken px-4 py-3 text-center text-xs text-muted">
        Sola lettura · Il tuo ruolo non consente di scrivere per l’azienda.
      </p>
    );
  }

  // Posts need both the capability and the service. Without them the composer gets no
  // `onPickPost`, while jobs depend on their service alone.
  const offersPosts = snapshot?.capabilities?.shared_posts && postService;
  const close = () => setPicker(null);
  return (
    <>
      {reference && (
        <ComposerStrip
          icon={reference.postId ? NewsIcon : JobsIcon}
          title={
            reference.postId
              ? 'Post pronto per la condivisione'
              : 'Annuncio pronto per la condivisione'
          }
          removeLabel={reference.postId ? 'Rimuovi post' : 'Rimuovi annuncio'}
          disabled={isLocked}
          onRemove={() => context.change({ reference: null })}
        />
      )}
      <ChatComposer
        draftKey={commands.draftKeys.written}
        replyTo={replyTo}
        onCancelReply={() => context.change({ replyTo: null })}
        disabled={!canMessage}
        disabledReason="Conversazione non pronta"
        locked={locked}
        message={state.send}
        hasReference={reference !== null}
        mediaAllowed={snapshot?.capabilities?.media === true}
        onPickPost={offersPosts ? () => setPicker('post') : undefined}
        onPickJob={jobService ? () => setPicker('job') : undefined}
        onTyping={publishTyping}
        onSend={send}
      />
      {picker === 'post' && postService && (
        <SharedPostPicker
          service={postService}
          scope={scope}
          onSelect={(postId) => choose({ postId })}
          onClose={close}
        />
      )}
      {picker === 'job' && jobService && (
        <SharedJobPicker
          service={jobService}
          viewer={{
            accountId: runtime.accountId,
            authGeneration: runtime.authGeneration,
            scope: runtime.scope,
          }}
          scope={scope}
          onSelect={(jobLink) => choose({ jobLink })}
          onClose={close}
        />
      )}
    </>
  );
}
