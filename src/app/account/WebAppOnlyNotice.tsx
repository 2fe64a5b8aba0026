import { BrandMark } from '#ui/BrandMark.tsx';
import { Button } from '#ui/Button.tsx';

/** In a browser the whole application is open to few; public profiles are open to all. */
export function WebAppOnlyNotice({ onLogout }: { onLogout: (() => unknown) | null }) {
  return (
    <main className="grid min-h-dvh place-items-center bg-page p-6 text-center">
      <div className="flex max-w-sm flex-col items-center gap-4">
        <BrandMark className="size-16 text-brand" />
        <h1 className="text-xl font-bold">Quillorant</h1>
        <p className="text-balance text-muted">
          L’esperienza completa Quillorant è progettata per l’app. I profili professionali pubblici
          restano consultabili dal web tramite il loro link diretto.
        </p>
        {onLogout && <Button onClick={() => void onLogout()}>Esci</Button>}
      </div>
    </main>
  );
}
