/*
 * Draws the current CV as a real PDF with drawCv and shows its first page, drawing again when the
 * profile or the configuration has different contents.
 */
import { useResource } from '#core/hooks/useResource.ts';
import { PdfFirstPagePreview } from '#features/profile/images/PdfFirstPagePreview.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Remark } from '../../figures/pieces.tsx';
import type { CvConfig } from '../templates/cv.records.ts';
import { type CvPictures, drawCv, type StudioProfile } from './cvDrawing.adapter.ts';

interface CvPreviewProps {
  pictures: CvPictures;
  profile: StudioProfile;
  config: CvConfig;
}

export function CvPreview({ pictures, profile, config }: CvPreviewProps) {
  // The key is built from contents, not identity: a profile object rebuilt with equal values gives
  // the same string, while one ticked section gives another.
  const preview = useResource({
    key: JSON.stringify([profile, config]),
    // The Blob is kept in the closure, so loadBytes can be called repeatedly and gives a new
    // buffer each time without another drawing.
    async read() {
      const file = await drawCv(pictures, profile, config);
      return { loadBytes: () => file.arrayBuffer() };
    },
  });
  // An error and an earlier value can show together; the placeholder needs both to be absent.
  return (
    <div className="flex flex-col gap-3">
      {preview.status === 'error' && (
        <ErrorBox busy={preview.refreshing} onRetry={() => void preview.refresh()}>
          Anteprima non disponibile. Riprova.
        </ErrorBox>
      )}
      {preview.value && (
        <PdfFirstPagePreview
          loadBytes={preview.value.loadBytes}
          label="Anteprima della prima pagina del curriculum"
        />
      )}
      {!preview.value && preview.status !== 'error' && (
        <output className="mx-auto grid aspect-210/297 w-full max-w-110 place-items-center rounded-sm bg-sunken text-muted">
          Preparazione anteprima…
        </output>
      )}
      <Remark className="text-center">
        Questa è la prima pagina del PDF reale: il file salvato e aperto avrà esattamente lo stesso
        layout.
      </Remark>
    </div>
  );
}
