/*
 * Shows a company's logo and cover, and lets a person who may edit the profile replace or remove
 * them. Both are drawn from one table of field names. A removal is saved at once through the
 * page's editor, while a chosen file is held as the selection and handed to a dialog along with
 * that editor's save. The notice here gives way while the dialog is open.
 */
import { useState } from 'react';
import { ImageReplaceDialog } from '#features/profile/images/ImageReplaceDialog.tsx';
import { companyImageFields } from '#features/profile/images/profileMedia.records.ts';
import { EditorNotice } from '#features/profile/owner/EditorNotices.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { FileButton } from '#ui/commands/FileButton.tsx';
import { Picture } from '#ui/surfaces/Picture.tsx';
import { protectedImageAttributes } from '#ui/surfaces/protectedImageAttributes.ts';
import type { OwnerPage } from './useOwnerPage.ts';

/**
 * Ties together the names one image goes by: field and asset are read from the company and cleared
 * together on removal, while purpose picks the picture to show. The literal types from "as const"
 * are what let these names index the company and the images.
 */
const brandImageFields = [
  { field: 'logo_url', purpose: 'logo', asset: 'logo_asset_id', label: 'Logo aziendale' },
  {
    field: 'cover_image_url',
    purpose: 'cover',
    asset: 'cover_asset_id',
    label: 'Copertina aziendale',
  },
] as const;

/**
 * A picked file that is not saved yet, with the company field it is meant for. Null in the state
 * means that no dialog is open.
 */
interface Selection {
  file: File;
  field: string;
  label: string;
}

export function CompanyBrandImagesEditor({ page }: { page: OwnerPage }) {
  const { company, permissions, editor, images, runtime, sections } = page;
  const { mediaService: service, acting } = runtime;
  const [selection, setSelection] = useState<Selection | null>(null);
  const [hasRemovalFailed, setRemovalFailed] = useState(false);
  // Clears the address and the asset id in one save. The remove button shows while either is set,
  // so clearing just one would leave it there.
  function remove(field: string, asset: string): void {
    setRemovalFailed(false);
    // Catching the rejection turns it into the notice's text and keeps it from going unhandled.
    editor.save({ [field]: '', [asset]: null }).catch(() => setRemovalFailed(true));
  }
  // Drops an earlier removal error, which would otherwise reappear with the notice once the dialog
  // closes.
  function choose(chosen: Selection): void {
    setRemovalFailed(false);
    setSelection(chosen);
  }
  // Without the right to edit, only the pictures and their headings remain. With it, the fieldset
  // disables both buttons of an image together while the editor is locked.
  return (
    <section aria-label="Immagini azienda" className="flex flex-col gap-3">
      {!selection && (
        <EditorNotice
          editor={editor}
          error={hasRemovalFailed ? 'Rimozione non confermata. Aggiorna il profilo.' : ''}
        />
      )}
      {brandImageFields.map(({ field, purpose, asset, label }) => (
        <div key={field} className="flex flex-col gap-3 rounded-lg border border-line p-3">
          <Picture
            {...protectedImageAttributes}
            src={images[purpose]}
            alt={label}
            emptyText="Nessuna immagine"
            whole={purpose === 'logo'}
            ratio={3}
            className="rounded-md"
          />
          <h3 className="font-semibold">{label}</h3>
          {permissions.can_edit_profile && (
            <fieldset
              aria-label={label}
              disabled={editor.isLocked}
              className="flex flex-wrap gap-2"
            >
              <FileButton
                size="sm"
                accept={service.getProfileMediaPolicy().imageTypes.join(',')}
                onFiles={([file]) =>
                  choose({ file: file!, field, label: `Modifica ${label.toLowerCase()}` })
                }
              >
                Scegli immagine
              </FileButton>
              {(company[field] || company[asset]) && (
                <Button size="sm" tone="red" onClick={() => remove(field, asset)}>
                  Rimuovi {label.toLowerCase()}
                </Button>
              )}
            </fieldset>
          )}
        </div>
      ))}
      {selection && (
        <ImageReplaceDialog
          {...{ selection, service, acting, editor }}
          imageFields={companyImageFields}
          onSave={editor.save}
          onSavingChange={sections.onSavingChange}
          onAccessUncertain={editor.checkAccess}
          onClose={() => setSelection(null)}
        />
      )}
    </section>
  );
}
