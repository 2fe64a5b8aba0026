import { buildPostScope } from '#core/identity/actingScope.ts';
import { parseProfileRoute, type ProfileTarget } from '#core/routing/paths.ts';
import { isActingRole } from '#core/identity/scope.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ChatService } from '#features/chat/sync/services.records.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { usePicturedAuthor } from '../author/usePicturedAuthor.ts';
import type { PostPictureSource } from '../media/postMedia.adapter.ts';
import type { PostCallbacks } from '../services/postNavigation.records.ts';
import type { PostVisit } from '../services/postVisit.records.ts';
import { usePostServices } from '../services/PostServicesContext.tsx';
import { commandsFor, isRepost, postAuthorOf } from './card.records.ts';

/**
 * Hand in the same functions and services at every render: a card whose properties stay equal is
 * not drawn again.
 */
export interface PostCardProps extends Partial<PostCallbacks> {
  post: PostRecord;
  currentUser?: AccountRecord | null;
  /** `editorial`: the post on its own page, with its discussion below. */
  presentation?: 'feed' | 'editorial';
  /** Long texts end after four lines. */
  textPreview?: boolean;
  /** Its text was on the page before the card: to fade it in would make it flicker. */
  wasSeen?: boolean;
  /** The post as a visitor of a profile sees it, with what the profile's page does for them. */
  forceVisitor?: boolean;
  mediaViewer?: ProfileTarget | null;
  /** Null for visitors who only read. */
  visit?: PostVisit | null;
  profileComments?: { open(): void } | null;
  profileMedia?: PostPictureSource | null;
  postWorkflow?: PostWorkflow | null;
  postService?: PostService;
  commentService?: PostService;
  chatService?: ChatService;
  enableSupabaseEdit?: boolean;
  /** For a page that has nothing else to show once the post is hidden. */
  onHidden?: () => void;
  isCurrentView?: () => boolean;
  isViewActive?: boolean;
}

/** What all parts of a card go by, worked out anew whenever it is drawn: the card holds no state. */
export function usePostCard(props: PostCardProps) {
  const { post, currentUser, postService, postWorkflow, forceVisitor = false } = props;
  const { isViewActive = true, isCurrentView, onOpenSupabaseDetail, onOpenSupabaseProfile } = props;
  const { activeContext } = useUserContext();
  const drafts = usePostServices()?.drafts;
  /** Null for visitors: they look, and do nothing. */
  const scope = forceVisitor ? null : buildPostScope(currentUser, activeContext);
  const author = usePicturedAuthor(postAuthorOf(post), scope);
  const isEditorial = props.presentation === 'editorial' && !isRepost(post) && !forceVisitor;

  /** Asked by every command: a card that nobody sees does nothing. */
  const isCurrent = () => isViewActive && isDocumentVisible() && (isCurrentView?.() ?? true);
  const canOpen = scope !== null && !post._optimistic;

  function openProfile(target: ProfileTarget | null): void {
    if (target && isCurrent()) onOpenSupabaseProfile?.(target);
  }

  function openEditor(of: 'content' | 'audience'): void {
    if (!isCurrent()) return;
    drafts?.load().then(
      (editors) => (of === 'content' ? editors.openEdit(post.id) : editors.openAudience(post.id)),
      () => toast.error('Controlla la connessione e riprova.'),
    );
  }

  const can = commandsFor(post, scope, {
    edit: Boolean(drafts && (props.enableSupabaseEdit || props.onSupabaseUpdated)),
    delete: Boolean(postWorkflow && props.onSupabaseDeleted),
    hide: Boolean(postService) && isActingRole(activeContext.role),
    // Whoever only reads for a company reports all the same, as with comments.
    report: Boolean(postService),
  });

  return {
    ...props,
    scope,
    activeContext,
    author,
    isRepost: isRepost(post),
    isEditorial,
    isCurrent,
    can,
    open:
      canOpen && onOpenSupabaseDetail
        ? (other: { id: string } = post) => isCurrent() && onOpenSupabaseDetail(other)
        : undefined,
    openProfile: scope && onOpenSupabaseProfile ? openProfile : undefined,
    openMention: onOpenSupabaseProfile && ((href: string) => openProfile(parseProfileRoute(href))),
    // Of a repost only the audience can change, and no chip shows it.
    edit: () => openEditor(isRepost(post) ? 'audience' : 'content'),
    editAudience: can.edit ? () => openEditor('audience') : undefined,
  };
}

export type PostCardModel = ReturnType<typeof usePostCard>;
