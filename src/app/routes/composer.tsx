import type { Shell } from '#app/shell/useShell.ts';
import type { CreatePostRuntime } from '#features/composer/editor/CreatePostRoute.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen, PlainScreen } from './entries.ts';

const CreatePostRoute = lazyView(() => import('#features/composer/editor/CreatePostRoute.tsx'));

export const createPost: PlainScreen = {
  loading: 'Preparazione CreaPost…',
  render: (shell) => <CreatePostRoute runtime={createPostRuntime(shell)} />,
};

export const savedPosts: KeptScreen = { name: 'saved-posts', loading: 'Apertura Post salvati…' };

export const hiddenPosts: KeptScreen = {
  name: 'hidden-posts',
  loading: 'Caricamento post nascosti',
};

function createPostRuntime(shell: Shell): CreatePostRuntime {
  const { postWorkflow, postDraftSession } = shell.pageServices;
  const returnTo = new URLSearchParams(shell.location.search).get('returnTo');
  return {
    ...shell.runtime,
    user: shell.user,
    postWorkflow,
    postDraftSession,
    service: shell.services.jobActivityService,
    onDone: () => void shell.navigate(returnTo === 'Azienda' ? '/Azienda' : '/Home'),
  };
}
