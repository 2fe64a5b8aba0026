import type { AccountRecord } from '#core/identity/auth.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { firstPage } from '#core/page/firstPage.ts';
import { createLazyPart } from '#core/page/lazyPart.ts';
import { type LazyStore, useLazyStore } from '#core/page/lazyStore.ts';
import { CachedComposer } from '#features/posts/cached/CachedComposer.tsx';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import type { PostDraftSession } from '../drafts/draftSessions.controller.ts';
import { canAuthorPosts } from '../drafts/postDraft.records.ts';
import { usePostDraftBinding } from '../drafts/usePostDraftBinding.ts';
import type { PostWorkflow } from '../workflow/postWorkflow.records.ts';

interface HomeComposerProps {
  postDraftSession: LazyStore<PostDraftSession>;
  /** The very object of the page's services. */
  postWorkflow: PostWorkflow;
  currentUser: AccountRecord;
  routeActive: boolean;
  /** Home was left but is still on screen: its draft shows, and cannot change. */
  presentationHeld: boolean;
}

/** Where the posts do not come, people can write all the same. */
const patienceMs = 3000;

const useEditorCode = createLazyPart(async () => {
  await Promise.race([firstPage, new Promise((end) => setTimeout(end, patienceMs))]);
  return import('./HomeComposerHost.tsx');
});

/** Home's composer. Its picture stands in until code and draft are there: the posts wait for neither. */
export function HomeComposer(props: HomeComposerProps) {
  const { currentUser, routeActive, presentationHeld } = props;
  const { activeContext: author } = useUserContext();
  const mayWrite = canAuthorPosts(author);
  const code = useEditorCode(mayWrite && routeActive);
  const store = useLazyStore(props.postDraftSession, code !== null);
  const binding = usePostDraftBinding({
    store,
    workflow: props.postWorkflow,
    currentUser,
    ready: code !== null && mayWrite && (routeActive || presentationHeld),
    readOnly: !routeActive,
  });
  if (!mayWrite) return null;

  const name = author.displayName ?? '';
  const placeholder = (
    <CachedComposer
      id="vesk-composer"
      composer={{ name, contextType: author.context_type }}
      avatar={<AvatarImage identity={author} src={author.imageUrl} name={name} size={36} />}
    />
  );
  if (!code || !binding) return placeholder;
  return <code.HomeComposerHost key={binding.id} {...{ binding, currentUser, placeholder }} />;
}
