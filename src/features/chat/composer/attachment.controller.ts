import { createLatest } from '#core/data/currency.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { AttachmentDraft } from './attachmentDraft.records.ts';
import { prepareChatAttachment, revokeAttachmentPreview } from './prepareAttachment.controller.ts';

export interface AttachmentState {
  draft: AttachmentDraft | null;
  status: 'idle' | 'preparing' | 'ready' | 'error';
  error: string | null;
}

/** By conversation: a file may be ready only after one has left, returned and chosen another. */
const choices = new Map<string, ReturnType<typeof createLatest>>();

/** The one file of a composer, from its choice until it is sent or removed. */
export function createAttachment(kept: AttachmentDraft | null, draftKey = '') {
  const state = createSnapshot<AttachmentState>({ draft: null, status: 'idle', error: null });
  const attempts = choices.get(draftKey) ?? createLatest();
  choices.set(draftKey, attempts);
  let isShown = true;
  take(kept);

  function show(draft: AttachmentDraft | null, status: AttachmentState['status']): void {
    revokeAttachmentPreview(state.getSnapshot().draft);
    state.publish({ draft, status, error: null });
  }

  function drop(): void {
    attempts.retire();
    show(null, 'idle');
  }

  /** What is kept with the conversation; also a file that was still being prepared when one left. */
  function take(file: AttachmentDraft | null): void {
    if ((file?.file ?? null) === (state.getSnapshot().draft?.file ?? null)) return;
    // Its preview went with the composer that showed it.
    if (file?.file) show({ ...file, previewUrl: URL.createObjectURL(file.file) }, 'ready');
    else drop();
  }

  /** The file as it can be sent, or null; undefined once it was removed or another was chosen. */
  async function choose(file: File): Promise<AttachmentDraft | null | undefined> {
    const isCurrent = attempts.begin();
    const type = file.type.startsWith('audio/') ? 'audio' : 'image';
    const name = file.name || (type === 'audio' ? 'Audio' : 'Immagine');
    const previewUrl = URL.createObjectURL(file);
    show({ file: null, type, previewUrl, name, size: file.size, compressed: false }, 'preparing');
    try {
      const draft = await prepareChatAttachment(file);
      if (isCurrent() && isShown) show(draft, 'ready');
      else revokeAttachmentPreview(draft);
      return isCurrent() ? draft : undefined;
    } catch (failure) {
      const error = (failure as Error).message || 'Impossibile preparare l’allegato';
      if (!isCurrent()) return undefined;
      state.patch({ status: 'error', error });
      return null;
    }
  }

  const { subscribe, getSnapshot } = state;
  return Object.freeze({
    subscribe,
    getSnapshot,
    /** What is being prepared goes on. */
    dispose() {
      isShown = false;
      revokeAttachmentPreview(state.getSnapshot().draft);
    },
    take,
    choose,
    drop,
    /** The message with it was refused. */
    fail() {
      state.patch({
        status: 'error',
        error: 'Caricamento non riuscito. Tocca Invia per riprovare.',
      });
    },
  });
}
export type Attachment = ReturnType<typeof createAttachment>;
