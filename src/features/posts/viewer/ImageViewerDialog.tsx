import { type ComponentProps, Suspense } from 'react';
import type { ImageViewerDialog as Dialog } from '#ui/overlays/ImageViewer.tsx';
import { lazyOverlay } from '#ui/lazyView.tsx';

type DialogProps = ComponentProps<typeof Dialog>;

const Viewer = lazyOverlay<DialogProps & { open: boolean; onClose(): void }>(async () => ({
  default: (await import('#ui/overlays/ImageViewer.tsx')).ImageViewerDialog,
}));

/** Pictures over the whole window. The code for it is fetched with the first one that is opened. */
export function ImageViewerDialog({ open = false, onOpenChange, ...props }: DialogProps) {
  return (
    <Suspense>
      <Viewer
        {...props}
        open={open}
        onOpenChange={onOpenChange}
        onClose={() => onOpenChange?.(false)}
      />
    </Suspense>
  );
}
