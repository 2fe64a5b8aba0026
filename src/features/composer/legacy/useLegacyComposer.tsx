/*
 * Builds what a composer publishes through when it has legacy services: a publish function and the
 * writing tool buttons. Posts go out directly when the browser is online, while a new post without
 * fresh images can wait in a queue until the window's "online" event flushes it. Without services
 * the hook gives undefined, though its listener is still registered and then does nothing.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { codeError } from '#core/data/errors.ts';
import { type PostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import type { ComposerImage } from '../drafts/postDraft.records.ts';
import type { LegacyComposer } from '../editor/useComposer.ts';
import { composerError } from '../pieces/photo.records.ts';
import {
  flushPendingPosts,
  type LegacyServices,
  queuePendingPost,
  sendLegacyPost,
  toPendingPost,
  type WritingTool,
} from './legacyPublish.controller.ts';

interface LegacyDraft {
  scope: PostScope | null;
  /** Absent for a new post. */
  postId?: string;
  content: string;
  setContent(content: string): void;
  images: readonly ComposerImage[];
}

/** What a composer without a post workflow publishes through. */
export function useLegacyComposer(
  services: LegacyServices | undefined,
  draft: LegacyDraft,
): LegacyComposer | undefined {
  const { postId, images } = draft;
  const queryClient = useQueryClient();

  // Reads the services and draft of the latest render when the event fires, so typing doesn't
  // register the listener again.
  const flush = useEffectEvent((assertCurrent: () => void) => {
    if (!services || !draft.scope) return;
    void flushPendingPosts(draft.scope, { services, queryClient, assertCurrent });
  });
  const owner = postScopeKey(draft.scope, '');
  useEffect(() => {
    const shown = new AbortController();
    const { signal } = shown;
    // One signal does two jobs: it removes the listener, and it makes assertCurrent throw in a
    // flush already running once the owner changes or the composer unmounts.
    window.addEventListener('online', () => flush(() => signal.throwIfAborted()), { signal });
    return () => shown.abort(codeError('ACCOUNT_CHANGED'));
    // oxlint-disable-next-line react/exhaustive-effect-dependencies
  }, [owner]);

  if (!services) return undefined;
  return {
    writingTools: <WritingTools tools={services.vesk} draft={draft} />,
    async publish(fields, { scope, ...progress }) {
      const post = toPendingPost(fields, images, scope);
      // An edit is sent even offline, because the queue call below carries no postId and would
      // turn it into a new post.
      if (postId || navigator.onLine) {
        return sendLegacyPost(post, { services, queryClient, ...progress }, postId);
      }
      // Images that are not yet uploaded stop the queueing. Throwing before queuePendingPost
      // leaves the queue as it was.
      if (images.some((image) => !image.existing)) {
        throw composerError(
          'Per pubblicare immagini attendi di tornare online. La bozza resta aperta.',
        );
      }
      queuePendingPost(post);
      toast('Bozza salvata: verrà pubblicata quando torni online con questo profilo.');
      // Null marks a post that is queued but not sent.
      return null;
    },
  };
}

const toolLabels = [
  ['improve', 'Migliora'],
  ['shorten', 'Accorcia'],
  ['professional', 'Professionale'],
] as const;

function WritingTools({ tools, draft }: { tools: LegacyServices['vesk']; draft: LegacyDraft }) {
  const [running, setRunning] = useState<WritingTool | null>(null);
  async function run(tool: WritingTool): Promise<void> {
    if (running || !draft.content.trim()) return;
    setRunning(tool);
    // A rejection becomes null, so the code still reaches setRunning(null) and the buttons are
    // freed. A failed or empty reply leaves the text as it is.
    const reply = await tools[tool](draft.content).catch(() => null);
    if (reply?.ok && reply.data) draft.setContent(reply.data);
    setRunning(null);
  }
  return toolLabels.map(([tool, label]) => (
    <Button key={tool} size="sm" busy={running === tool} onClick={() => void run(tool)}>
      {label}
    </Button>
  ));
}
