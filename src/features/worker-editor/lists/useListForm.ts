/*
 * Runs the editing of one list from the first change to saving or leaving. Edits live in a kept
 * form, chosen files in a media session, and both share one key. The form holds the list twice, in
 * step: `items` with the chosen files and `texts` without them. Saving validates, asks about
 * confirmations that would be lost, lets the session store the files and then sends a patch built
 * on the newest profile. Leaving cancels the session before it closes the form.
 */
import { useMemo, useState } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { trimmedTexts } from '#core/data/textLength.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { openDocument } from '#core/native/documents.ts';
import {
  documentUrls,
  type EditableSection,
} from '#features/worker-profile/sections/sections.records.ts';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import type { EditorProfile } from '../adapter/editorProfile.records.ts';
import {
  documentAttachments,
  documentPurposes,
  type ProfileMediaService,
} from '#features/profile/images/profileMedia.records.ts';
import {
  cleanupFailedText,
  messageOf,
  saveFailedText,
  useMediaActions,
} from '#features/profile/images/useMediaActions.ts';
import { useMediaSession } from '#features/profile/images/useMediaSession.ts';
import { readOwnProofs } from '#features/proofs/lost/lostProofs.adapter.ts';
import {
  leavingItems,
  type OwnProofServices,
  questionBeforeLoss,
} from '#features/proofs/lost/lostProofs.records.ts';
import type { WorkerEditor } from '../owner/useWorkerEditorData.ts';
import type { ShownAttachment } from './AttachmentPreview.tsx';
import type { Attachment, ItemActions } from './itemControls.tsx';
import {
  blankStructuredItem,
  type Item,
  listPatch,
  maxDocuments,
  normalizeStructuredSection,
  validateStructuredSection,
  withoutChosenFiles,
} from './items.records.ts';

export interface ListFormOptions {
  acting: Acting;
  service: ProfileMediaService;
  profile: EditorProfile;
  list: EditableSection;
  proofs: OwnProofServices;
  onSave: WorkerEditor['save'];
}

/** One list with its chosen files, laid over the profile read last. */
export function useListForm(options: ListFormOptions) {
  const { acting, service, profile, list, proofs, onSave } = options;
  // Account, profile and list are all part of the key, so drafts of different lists or accounts do
  // not mix.
  const key = `worker-list ${acting.expected_account_id} ${profile.id} ${list}`;
  // Memoized because normalizing the education list returns a new array on every call.
  const saved = useMemo(() => normalizeStructuredSection(profile, list), [profile, list]);
  const form = useKeptForm(key, { items: saved, texts: saved });
  // After a restart only the texts are there: the device keeps no list that names a chosen file.
  const items = 'items' in form.changes ? form.values.items : form.values.texts;
  const isDirty = Object.keys(form.changes).length > 0;
  const guard = useUnsavedGuard(isDirty);
  const session = useMediaSession(key, { service, acting });
  const { busy, fault, setFault, run } = useMediaActions();
  const [preview, setPreview] = useState<ShownAttachment | null>(null);

  // Both lists must keep the same length and order, since one index addresses an item in each. Any
  // edit also clears the fault shown before it.
  function setItems(next: readonly Item[], texts: readonly Item[]): void {
    form.change({ items: next, texts });
    setFault(null);
  }
  const { texts } = form.values;
  // The same change goes to both lists, but `texts` gets it without chosen files. After picking an
  // image, `items` holds its `blob:` address while `texts` still has the stored image.
  const updateItem: ItemActions['updateItem'] = (index, change) => {
    const updated = (list: readonly Item[], by: Item) =>
      list.map((item, place) => (place === index ? { ...item, ...by } : item));
    setItems(updated(items, change), updated(texts, withoutChosenFiles(change)));
  };

  const uploadFile: ItemActions['uploadFile'] = (itsList, index, target, file) => {
    // The index may no longer exist by the time a file arrives, and a file picked during a running
    // action is ignored.
    const item = items[index];
    if (!item || busy) return;
    try {
      if (target === 'image_url') {
        const image_url = session.select(file, 'portfolio_image');
        // A new image replaces the old one, so an existing asset id is cleared with it and the
        // item does not name two images.
        updateItem(index, { image_url, ...(item.image_asset_id && { image_asset_id: null }) });
      } else if (documentAttachments(item).length >= maxDocuments) {
        // The limit counts the documents already attached: with 9 a tenth is accepted, with 10 the
        // next is refused before the session takes the file.
        setFault(`Puoi allegare al massimo ${maxDocuments} documenti per elemento.`);
      } else {
        const url = session.select(file, documentPurposes[itsList]);
        // The address goes to the end of the list, and `file_url` is emptied because `file_urls`
        // now carries the whole list.
        updateItem(index, { file_url: '', file_urls: [...documentUrls(item), url] });
      }
    } catch (error) {
      setFault(messageOf(error, 'Impossibile selezionare il file'));
    }
  };

  // Images go to the preview dialog, whatever the attachment was declared as. A document without a
  // local file is handed to `openDocument`; a chosen PDF is previewed from its bytes; any other
  // chosen format only gets a message.
  async function show(attachment: Attachment): Promise<void> {
    try {
      const { url, mimeType, file } = await session.preview(attachment);
      if (attachment.type === 'image' || mimeType.startsWith('image/')) {
        setPreview({ ...attachment, type: 'image', url });
      } else if (!file) await openDocument(url, attachment.title, { isCurrent: session.isOpen });
      else if (mimeType === 'application/pdf') {
        // The page's content policy lets no script fetch a local address.
        setPreview({ ...attachment, url, loadBytes: () => file.arrayBuffer() });
      } else toast('Anteprima disponibile dopo il salvataggio per questo formato.');
    } catch (error) {
      // A failure that arrives after the session has closed has no form left to show it.
      if (session.isOpen()) setFault(messageOf(error, 'Impossibile aprire il documento'));
    }
  }

  /** Other people's confirmations go only when the person has heard of it. Offline nothing is saved. */
  async function mayLoseProofs(): Promise<boolean> {
    // Compares the stored list with the edited one. The proofs are read only if an item is leaving
    // and the device is online; no question, or a yes, lets the save go on.
    const leaving = leavingItems(list, saved, items);
    if (leaving.length === 0 || !navigator.onLine) return true;
    const question = questionBeforeLoss(list, leaving, items, await readOwnProofs(proofs, acting));
    return question === null || confirm({ ...question, confirm: 'Salva comunque', tone: 'red' });
  }

  function save(then?: () => void): void {
    const incomplete = validateStructuredSection(list, items);
    if (incomplete) return setFault(incomplete);
    // Passed to `onSave` and also called when `session.save` resolves. Closing the kept form is
    // what discards the draft, so it must not happen before the save has succeeded.
    function finish(): void {
      keptForms.close(key);
      toast.success('Sezione aggiornata', { id: 'profile-list' });
      then?.();
    }
    void run(async () => {
      // A refusal ends here with nothing sent and the edits still in the form.
      if (!(await mayLoseProofs())) return;
      await session.save(
        { [list]: items.map((item) => trimmedTexts(item)) },
        ({ [list]: stored }) =>
          onSave(({ profile: latest }) => {
            // The patch is worked out against `latest`, not the profile this form was opened with.
            // If the list was changed elsewhere meanwhile, null is returned instead of a patch
            // that would overwrite that change. `stored` is the list as the session hands it back.
            const newest = normalizeStructuredSection(latest, list);
            const now = form.over({ items: newest, texts: newest });
            return now.changedElsewhere ? null : { patch: listPatch(latest, list, stored!) };
          }, finish),
      );
      finish();
    }, saveFailedText);
  }

  async function discard(then: () => void): Promise<void> {
    // If cancelling fails, the form is not closed and `then` is not called, so the edits remain.
    await session.cancel();
    keptForms.close(key);
    then();
  }

  return {
    form,
    items,
    isDirty,
    busy,
    fault,
    mediaPolicy: session.policy,
    preview,
    closePreview: () => setPreview(null),
    actions: useStable({
      updateItem,
      uploadFile,
      removeItem: (index: number) => setItems(items.toSpliced(index, 1), texts.toSpliced(index, 1)),
      onPreview: (attachment: Attachment) => void show(attachment),
    }),
    add() {
      const blank = blankStructuredItem(list);
      // The same blank goes into both lists, so its local id is equal in each; it has no chosen
      // file to strip.
      setItems([...items, blank], [...texts, blank]);
    },
    save,
    /** Every way out but a save. It asks first when something is unsaved. */
    leave: (then: () => void) => guard(() => void run(() => discard(then), cleanupFailedText)),
  };
}
