import { Note } from '#ui/surfaces/Note.tsx';

export function SkillMatchingIntro({ company = false }: { company?: boolean }) {
  return (
    <header>
      <p className="font-semibold text-accent">Competenze e lavori</p>
      <h1 className="text-2xl font-bold">Skill Matching</h1>
      <p className="text-pretty text-muted">
        {company
          ? 'Confronta i requisiti delle tue ricerche con le competenze che le persone hanno scelto di condividere.'
          : 'Confronta le competenze che hai dichiarato con quelle richieste negli annunci visibili.'}
      </p>
      <Note tone="grey" className="mt-3 text-xs">
        Il confronto aiuta a leggere i requisiti. Non certifica le competenze e non decide chi
        assumere. Smart Matches resta la pagina dei suggerimenti già registrati.
      </Note>
    </header>
  );
}
