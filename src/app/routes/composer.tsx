/*
 * Provides the post editor and the two collections, saved and hidden posts. The collections are
 * kept screens that share collectionRuntime and differ only in their callbacks and the chat
 * service. The editor is a plain screen whose runtime also decides where its author goes once the
 * post is done.
 */
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import type { CollectionRuntime } from '#features/composer/collections/useCollection.ts';
import type { CreatePostRuntime } from '#features/composer/editor/CreatePostRoute.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen, PlainScreen } from './entries.ts';

const CreatePostRoute = lazyView(() => import('#features/composer/editor/CreatePostRoute.tsx'));
const SavedPosts = lazyView(() => import('#features/composer/collections/SavedPostsPage.tsx'));
const HiddenPosts = lazyView(() => import('#features/composer/collections/HiddenPostsPage.tsx'));

export const createPost: PlainScreen = {
  loading: 'Preparazione CreaPost…',
  render: (shell) => <CreatePostRoute runtime={createPostRuntime(shell)} />,
};

export const savedPosts: KeptScreen = {
  name: 'saved-posts',
  loading: 'Apertura Post salvati…',
  render: (shell, slot) => (
    <SavedPosts
      runtime={{
        ...collectionRuntime(shell, slot),
        chatService: shell.services.chatService,
        postCallbacks: shell.post,
      }}
    />
  ),
};

export const hiddenPosts: KeptScreen = {
  name: 'hidden-posts',
  loading: 'Caricamento post nascosti',
  render: (shell, slot) => (
    <HiddenPosts
      runtime={{
        ...collectionRuntime(shell, slot),
        onOpenPost: shell.post.onOpenSupabaseDetail,
      }}
    />
  ),
};

/**
 * foreground is false for a parked collection even when the shell is ready. The callers add their
 * own fields after spreading this result.
 */
function collectionRuntime(shell: Shell, { active, canParkRef }: KeptSlot): CollectionRuntime {
  return {
    ...shell.runtime,
    user: shell.user,
    actingKey: shell.actingKey,
    service: shell.services.postService,
    postWorkflow: shell.services.postWorkflow,
    foreground: shell.isReady && active,
    canParkRef,
  };
}

function createPostRuntime(shell: Shell): CreatePostRuntime {
  // These two come from pageServices, while the job activity service below comes from the shell's
  // general services.
  const { postWorkflow, postDraftSession } = shell.pageServices;
  // Read when the runtime is built, so onDone uses the address the editor was rendered with. It is
  // null when the parameter is missing.
  const returnTo = new URLSearchParams(shell.location.search).get('returnTo');
  return {
    ...shell.runtime,
    user: shell.user,
    postWorkflow,
    postDraftSession,
    service: shell.services.jobActivityService,
    // Only the path is compared, not the query. If the author has moved to '/Messaggi', it differs
    // from '/CreaPost' and nothing happens. Otherwise returnTo picks between two fixed addresses:
    // 'Azienda' leads to '/Azienda', and any other text or null leads to '/Home', so the query
    // cannot name a destination of its own.
    onDone(): void {
      // A post may be published long after its author has gone on to another page.
      if (window.location.pathname !== shell.location.pathname) return;
      // Going back must not lead to an empty composer.
      void shell.navigate(returnTo === 'Azienda' ? '/Azienda' : '/Home', { replace: true });
    },
  };
}
