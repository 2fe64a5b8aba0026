/*
 * Renders the button that opens a post's share dialog and holds whether that dialog is open.
 */
import { Suspense, useState } from 'react';
import type { PostScope } from '#core/identity/actingScope.ts';
import { usePostServices } from '#features/posts/services/PostServicesContext.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { SendIcon } from '#ui/icons.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';

const SharePostDialog = lazyOverlay(() => import('./SharePostDialog.tsx'));

interface ShareButtonProps {
  postId: string;
  scope: PostScope;
  isCurrent(): boolean;
}

export function ShareButton({ isCurrent, ...shared }: ShareButtonProps) {
  const services = usePostServices();
  // `isCurrent` is asked at the click and not while rendering, so a click on a post that is no
  // longer current leaves the dialog shut.
  const [open, setOpen] = useState(false);
  // The dialog cannot work without the registry of attempts, so there is no button either.
  if (!services?.postShareAttempts) return null;
  return (
    <>
      <IconButton
        icon={SendIcon}
        label="Condividi post"
        aria-haspopup="dialog"
        className="ql-post-tool"
        onClick={() => setOpen(isCurrent())}
      />
      <Suspense>
        <SharePostDialog {...shared} {...{ services, open }} onClose={() => setOpen(false)} />
      </Suspense>
    </>
  );
}
