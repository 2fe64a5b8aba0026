import { createLatest } from '#core/data/currency.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { AttachmentDraft } from './attachmentDraft.records.ts';
import { prepareChatAttachment, revokeAttachmentPreview } from './prepareAttachment.controller.ts';

export interface AttachmentState {
  draft: AttachmentDraft | null;
  status: 'idle' | 'preparing' | 'ready' | 'uploading' | 'error';
  error: string | null;
}

/** The one file of a composer, from its choice until it is sent or removed. */
export function createAttachment(prepare = prepareChatAttachment) {
  const state = createSnapshot<AttachmentState>({ draft: null, status: 'idle', error: null });
  const attempts = createLatest();

  function show(draft: AttachmentDraft | null, status: AttachmentState['status']): void {
    revokeAttachmentPreview(state.getSnapshot().draft);
    state.publish({ draft, status, error: null });
  }

  function drop(): void {
    attempts.retire();
    show(null, 'idle');
  }

  /** True when the file is ready to be sent. */
  async function choose(file: File): Promise<boolean> {
    const isCurrent = attempts.begin();
    const type = file.type.startsWith('audio/') ? 'audio' : 'image';
    const name = file.name || (type === 'audio' ? 'Audio' : 'Immagine');
    const previewUrl = URL.createObjectURL(file);
    show({ file: null, type, previewUrl, name, size: file.size, compressed: false }, 'preparing');
    try {
      const draft = await prepare(file);
      if (isCurrent()) show(draft, 'ready');
      else revokeAttachmentPreview(draft);
      return isCurrent();
    } catch (failure) {
      const error = (failure as Error).message || 'Impossibile preparare l’allegato';
      if (isCurrent()) state.patch({ status: 'error', error });
      return false;
    }
  }

  async function upload(send: () => Promise<boolean>): Promise<void> {
    const isCurrent = attempts.begin();
    state.patch({ status: 'uploading', error: null });
    const isSent = await send();
    if (!isCurrent()) return;
    if (isSent) drop();
    else {
      state.patch({
        status: 'error',
        error: 'Caricamento non riuscito. Tocca Invia per riprovare.',
      });
    }
  }

  const { subscribe, getSnapshot } = state;
  return Object.freeze({ subscribe, getSnapshot, dispose: drop, choose, upload, drop });
}
export type Attachment = ReturnType<typeof createAttachment>;
