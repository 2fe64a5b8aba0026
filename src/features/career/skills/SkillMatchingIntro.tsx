/*
 * Shows the heading and note above a skill comparison, where `company` changes just the heading's
 * text and defaults to false, so SkillMatchingPage, which passes no props, gets the worker's
 * wording.
 */
import { Note } from '#ui/surfaces/Note.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';

export function SkillMatchingIntro({ company = false }: { company?: boolean }) {
  return (
    <>
      <PageHeader
        eyebrow="Competenze e lavori"
        title="Skill Matching"
        text={
          company
            ? 'Confronta i requisiti delle tue ricerche con le competenze che le persone hanno scelto di condividere.'
            : 'Confronta le competenze che hai dichiarato con quelle richieste negli annunci visibili.'
        }
      />
      <Note>
        Il confronto aiuta a leggere i requisiti. Non certifica le competenze e non decide chi
        assumere. Smart Matches resta la pagina dei suggerimenti già registrati.
      </Note>
    </>
  );
}
