import { type ReactNode, useEffect, useRef, useState } from 'react';
import { buildPostScope, type PostScope } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import { type Next, nextValue } from '../drafts/draftBinding.controller.ts';
import type { ComposerImage, PostDraftMetadata } from '../drafts/postDraft.records.ts';
import type { MentionService } from '../pieces/useMentionSearch.ts';
import type { Audience, PostFields, PostWorkflow } from '../workflow/postWorkflow.records.ts';
import { type ComposerSettings, type EditedPost, startingSettings } from './composer.records.ts';

/** What serves a composer that has no workflow. */
export interface LegacyComposer {
  /** Gives the saved post, or null when there is none to report yet. */
  publish(
    fields: PostFields,
    context: {
      scope: PostScope;
      assertCurrent(): void;
      /** By position: 30 while uploading, 100 when done, -1 when failed. */
      onProgress(position: number, percent: number): void;
    },
  ): Promise<PostRecord | null>;
  /** Shown behind the button "Strumenti di scrittura". */
  writingTools?: ReactNode;
}

/** Text, images and settings are the caller's where it gives them, and the composer's own otherwise. */
export interface PostComposerProps {
  currentUser?: AccountRecord | null;
  contextType?: ContextType | null;
  contextId?: string | null;
  postWorkflow?: PostWorkflow | null;
  legacy?: LegacyComposer;
  mentionService?: MentionService;
  editPost?: EditedPost | null;
  postRequestId?: string | null;

  content?: string;
  setContent?(content: string): unknown;
  images?: readonly ComposerImage[];
  setImages?(next: Next<readonly ComposerImage[]>): unknown;
  draftMetadata?: PostDraftMetadata;
  setDraftMetadata?(update: (current: PostDraftMetadata) => PostDraftMetadata): unknown;
  /** Until the metadata or the author choose one. */
  privacy?: Audience;
  /** False where a draft owns the previews of its images. */
  managePreviewUrls?: boolean;

  /** The full editor, with poll and link. */
  isModal?: boolean;
  /** Scrolls above a fixed toolbar. */
  viewportBound?: boolean;
  /** True asks for the full editor; false, after a publish, to close it. */
  onOpenChange?(open: boolean): unknown;
  draftResumeControl?: ReactNode;
  /** The draft was set aside: in place of publishing, the button brings it back. */
  onResume?(): unknown;
  draftExitRequest?(): unknown;
  draftExitPrompt?: ReactNode;
  draftNotice?: string | null;
  draftNoticeAction?: ReactNode;

  externalPosting?: boolean;
  /** An earlier send is unconfirmed: nothing changes, and publishing repeats it. */
  draftLocked?: boolean;
  commandPrivacy?: Audience | null;
  /** The edited post has changed since. */
  publishBlocked?: boolean;
  canEditDraft?(): boolean;
  canPublish?(): boolean;
  /** The outcome of the running publish is still wanted. */
  canComplete?(): boolean;
  /** Answering false to a start vetoes it. */
  onPublishingChange?(isPublishing: boolean): unknown;
  onPostCreated?(post: PostRecord): unknown;
  onEditSaved?(post: PostRecord): unknown;
}

const noImages: readonly ComposerImage[] = [];

/** Revokes the previews of new images that leave the list, and the rest when the composer goes. */
function useOwnedPreviews(images: readonly ComposerImage[]): void {
  const shown = useRef(noImages);
  useEffect(() => {
    revoke(shown.current.filter((old) => !images.some((now) => now.previewUrl === old.previewUrl)));
    shown.current = images;
  }, [images]);
  useEffect(() => () => revoke(shown.current), []);
}

function revoke(images: readonly ComposerImage[]): void {
  for (const { file, previewUrl } of images)
    if (file && previewUrl) URL.revokeObjectURL(previewUrl);
}

/** What all parts of a composer go by: the draft, who writes it, and what may be done to it now. */
export function useComposer(props: PostComposerProps) {
  const { currentUser, privacy = 'public', editPost, draftMetadata } = props;
  const { canPublish = () => true, canEditDraft = () => true } = props;
  const { activeContext } = useUserContext();
  const active = buildPostScope(currentUser, activeContext);
  const isOwnContext =
    (props.contextType ?? active?.contextType) === active?.contextType &&
    (props.contextId ?? active?.contextId) === active?.contextId;

  const [ownContent, setOwnContent] = useState('');
  const [ownImages, setOwnImages] = useState(noImages);
  const [ownSettings, setOwnSettings] = useState(() => startingSettings(privacy, editPost));
  const [ownRequestId, setOwnRequestId] = useState(() => crypto.randomUUID());
  const [isPublishing, setPublishing] = useState(false);
  const [error, setError] = useState<string | null>(null);

  const images = props.images ?? ownImages;
  useOwnedPreviews(props.managePreviewUrls === false ? noImages : images);
  const setContent = (content: string) => (props.setContent ?? setOwnContent)(content);
  const setImages = (next: Next<readonly ComposerImage[]>) =>
    props.setImages ? props.setImages(next) : setOwnImages((now) => nextValue(next, now));

  function setSettings(changes: PostDraftMetadata): void {
    if (draftMetadata) props.setDraftMetadata?.((now) => ({ ...now, ...changes }));
    else setOwnSettings((now) => ({ ...now, ...changes }));
  }

  const isAllowed = () => !isPublishing && canPublish() && canEditDraft();
  const isBusy = isPublishing || Boolean(props.externalPosting);
  const isLocked = isBusy || Boolean(props.draftLocked);

  return {
    props,
    /** Null unless the composer writes for whoever acts now. */
    scope: isOwnContext ? active : null,
    requestId: props.postRequestId ?? ownRequestId,
    content: props.content ?? ownContent,
    images,
    settings: { ...ownSettings, ...draftMetadata } as ComposerSettings,
    setContent,
    setImages,
    /** Does nothing while the draft may not change. */
    change(changes: PostDraftMetadata): void {
      if (isAllowed()) setSettings(changes);
    },
    /** After a confirmed create. A bound draft refuses this, and resets itself. */
    clear(): void {
      setContent('');
      setImages(noImages);
      setOwnSettings(startingSettings(privacy));
      setSettings({ ...startingSettings(privacy), privacyOrigin: 'auto' });
      setOwnRequestId(crypto.randomUUID());
    },
    isAllowed,
    isPublishing,
    setPublishing,
    isBusy,
    /** Busy, or waiting for the retry of an unconfirmed send. */
    isLocked,
    /** Locked, or in conflict with the published post. */
    isHalted: isLocked || Boolean(props.publishBlocked),
    error,
    setError,
  };
}

export type Composer = ReturnType<typeof useComposer>;
