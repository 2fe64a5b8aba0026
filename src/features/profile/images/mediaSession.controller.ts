import type { IsCurrent } from '#core/data/currency.ts';
import { errorStatus } from '#core/data/errors.ts';
import { hasStatus, isPassing, isRefusedRead } from '#core/data/refusals.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { prepareChatImage } from '#features/chat/composer/prepareAttachment.controller.ts';
import { editorScopeChangedError } from '#features/profile/owner/ownerEditor.controller.ts';
import {
  fileFault,
  type ImageFields,
  isImagePurpose,
  type MediaReference,
  type ProfileMediaService,
  referencesOf,
  withStoredFiles,
  workerImageFields,
  wrongTypeText,
} from './profileMedia.records.ts';

export interface MediaSessionOptions {
  service: ProfileMediaService;
  acting: Acting;
  imageFields?: ImageFields;
  isCurrent?: IsCurrent;
  objectUrls?: Pick<typeof URL, 'createObjectURL' | 'revokeObjectURL'>;
}

interface Selection {
  url: string;
  file: File;
  purpose: string;
  /** Sent with every attempt, so that an upload sent again is the same upload. */
  requestId: string;
  attempted: boolean;
  /** What is sent for it. */
  prepared?: Promise<File>;
  reference: MediaReference | null;
  /** The saved record uses it, or it was discarded. */
  kept: boolean;
}

interface MediaPreview {
  url: string;
  mimeType: string;
  /** Only of a file that was chosen in this session. */
  file?: File;
}

/** Over its quota, the platform answers 402 before anybody has looked at the request. */
const isOverQuota = hasStatus(402);

/** Nobody has to wait for this to pass: the backend clears by itself what no profile uses. */
const isBeyondReach = (error: unknown) =>
  isPassing(error) || isOverQuota(error) || isRefusedRead(error);

/** Portraits and logos are read by everybody, mostly to be shown as small as a button. */
const longestSides: Readonly<Record<string, number>> = { avatar: 1024, logo: 1024 };
const smallBytes = 256 * 1024;

/** A camera's photo made as small as its place allows. The backend judges what cannot be read here. */
const prepareImage = async (file: File, purpose: string) =>
  file.size <= smallBytes ? file : prepareChatImage(file, longestSides[purpose]).catch(() => file);

/** The files chosen in one editor: shown from the device, and uploaded only when it saves. */
export function createProfileMediaSession(options: MediaSessionOptions) {
  const { service, acting, imageFields = workerImageFields, objectUrls = URL } = options;
  const { isCurrent = () => true } = options;
  const policy = service.getProfileMediaPolicy();
  const selections = new Map<unknown, Selection>();
  let busy = false;
  let disposed = false;

  function assertCurrent(): void {
    if (disposed || !isCurrent()) throw editorScopeChangedError();
  }

  function assertIdle(message = 'Attendi il salvataggio.'): void {
    assertCurrent();
    if (busy) throw new Error(message);
  }

  async function whileBusy<T>(work: () => Promise<T>, refusal?: string): Promise<T> {
    assertIdle(refusal);
    busy = true;
    try {
      return await work();
    } finally {
      busy = false;
    }
  }

  function select(file: File, purpose: string): string {
    assertIdle();
    const fault = fileFault(file, policy, isImagePurpose(purpose, imageFields));
    if (fault) throw new Error(fault);
    const url = objectUrls.createObjectURL(file);
    const fresh = {
      requestId: crypto.randomUUID(),
      attempted: false,
      reference: null,
      kept: false,
    };
    selections.set(url, { url, file, purpose, ...fresh });
    return url;
  }

  async function upload(selection: Selection) {
    const { file, purpose, requestId: request_id } = selection;
    if (isImagePurpose(purpose, imageFields)) selection.prepared ??= prepareImage(file, purpose);
    const prepared = (await selection.prepared) ?? file;
    assertCurrent();
    try {
      const { id, url } = await service.uploadProfileMedia({
        ...acting,
        file: prepared,
        purpose,
        request_id,
      });
      if (id || url) return id ? { id } : { url };
    } catch (error) {
      if (errorStatus(error) !== 400) throw error;
      // The device tells a file's type from its name, the backend from its bytes.
      const advice = wrongTypeText(isImagePurpose(purpose, imageFields));
      throw Object.assign(new Error(`Il file «${file.name}» non è valido. ${advice}`), {
        status: 400,
      });
    }
    throw new Error('Caricamento non completato. Riprova.');
  }

  async function store(address: string, purpose: string): Promise<MediaReference> {
    assertCurrent();
    const selection = selections.get(address);
    if (!selection) {
      if (!/^(?:blob|data):/i.test(address)) return { url: address };
      throw new Error('Anteprima scaduta: seleziona di nuovo il file.');
    }
    if (selection.purpose !== purpose) throw new Error('Allegato non valido per questa sezione.');
    selection.attempted = true;
    selection.reference ??= await upload(selection);
    assertCurrent();
    return selection.reference;
  }

  async function discardPending(): Promise<void> {
    for (const selection of selections.values()) {
      if (!selection.attempted || selection.kept) continue;
      const upload = { ...acting, request_id: selection.requestId, ...selection.reference };
      try {
        const { discarded, referenced, legacyRetention } =
          await service.discardProfileMedia(upload);
        selection.kept = Boolean(discarded || referenced || legacyRetention);
        if (!selection.kept) throw new Error('Pulizia non completata. Riprova a chiudere.');
      } catch (error) {
        if (!isBeyondReach(error)) throw error;
      }
      assertCurrent();
    }
  }

  async function save<P extends object>(patch: P, write: (prepared: P) => Promise<unknown>) {
    const isChosen = (value: unknown): value is string => selections.has(value);
    const prepared = await withStoredFiles(patch, imageFields, { isChosen, store });
    assertCurrent();
    await write(prepared);
    // The editor was left meanwhile, but the save stands.
    if (disposed) return prepared;
    const used = referencesOf(prepared, imageFields);
    for (const selection of selections.values()) {
      const { reference } = selection;
      if (reference && used.has(reference.id ?? reference.url)) selection.kept = true;
    }
    assertCurrent();
    // The save stands whatever becomes of the leftovers: `cancel` tries them again.
    await discardPending().catch(assertCurrent);
    return prepared;
  }

  async function preview({ id, url }: MediaReference): Promise<MediaPreview> {
    assertCurrent();
    const isAsked = (chosen: Selection) =>
      chosen.url === url || (id && chosen.reference?.id === id);
    const chosen = [...selections.values()].find(isAsked);
    if (chosen) return { url: chosen.url, mimeType: chosen.file.type, file: chosen.file };
    const stored = await service.resolveProfileMedia({ ...acting, id, url });
    assertCurrent();
    if (typeof stored.url !== 'string') throw new Error('Impossibile aprire il documento');
    const mimeType = typeof stored.mimeType === 'string' ? stored.mimeType : '';
    return { url: stored.url, mimeType };
  }

  function dispose(): void {
    disposed = true;
    for (const { url } of selections.values()) objectUrls.revokeObjectURL(url);
    selections.clear();
  }

  return Object.freeze({
    policy,
    /** Gives the file's local address, which works until `cancel` or `dispose`. */
    select,
    preview,
    /** Uploads what the patch uses, hands `write` a copy with stored references, and gives that. */
    save: <P extends object>(patch: P, write: (prepared: P) => Promise<unknown>) =>
      whileBusy(() => save(patch, write), 'Salvataggio già in corso.'),
    /** Removes the uploads that failed saves have left, then ends the session. */
    cancel: () => whileBusy(() => discardPending().then(dispose)),
    dispose,
    isOpen: () => !disposed,
  });
}

export type ProfileMediaSession = ReturnType<typeof createProfileMediaSession>;
