import { useState } from 'react';
import { FileButton } from '#ui/commands/FileButton.tsx';
import { CameraIcon, ImageIcon } from '#ui/icons.ts';

export interface CoverUploads {
  onLogoUpload?: (file: File) => void;
  onCoverUpload?: (file: File) => void;
  uploadingLogo?: boolean;
  uploadingCover?: boolean;
}

/**
 * Logo and cover, replaced on the cover itself: for a page that gives `onLogoUpload` or
 * `onCoverUpload`. Ours open the editor of the brand's pictures instead, with `onEditBrand`.
 */
export function useCoverUploads(props: CoverUploads, mayEdit: boolean | undefined) {
  const [areShown, setShown] = useState(false);
  if (!mayEdit || !(props.onLogoUpload || props.onCoverUpload)) return null;
  const uploads = [
    { label: 'Logo', icon: CameraIcon, upload: props.onLogoUpload, busy: props.uploadingLogo },
    { label: 'Cover', icon: ImageIcon, upload: props.onCoverUpload, busy: props.uploadingCover },
  ];
  const buttons = uploads.map(
    ({ label, upload, ...look }) =>
      upload && (
        <FileButton
          key={label}
          {...look}
          size="sm"
          accept="image/*"
          onFiles={([file]) => upload(file!)}
        >
          {look.busy ? 'Carico' : label}
        </FileButton>
      ),
  );
  return { toggle: () => setShown(!areShown), buttons: areShown && buttons };
}
