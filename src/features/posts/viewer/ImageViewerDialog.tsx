import { type ComponentProps, lazy, Suspense, useState } from 'react';

const Viewer = lazy(async () => {
  const { ImageViewerDialog } = await import('#ui/ImageViewer.tsx');
  return { default: ImageViewerDialog };
});

/** Pictures over the whole window. The code for it is fetched with the first one that is opened. */
export function ImageViewerDialog(props: ComponentProps<typeof Viewer>) {
  const [wasOpen, setWasOpen] = useState(false);
  if (props.open && !wasOpen) setWasOpen(true);
  return (
    wasOpen && (
      <Suspense>
        <Viewer {...props} />
      </Suspense>
    )
  );
}
