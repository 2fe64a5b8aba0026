/*
 * Lets a company choose one of its own searches, projects or announcements to compare talents
 * with. The sources have their own loading state and pages, apart from those of the talents, while
 * the chosen one is part of the radar filters. Picking or removing a source goes through
 * selectFocus, and paging through turnSourcesTo.
 */
import { Button } from '#ui/commands/Button.tsx';
import { CloseIcon } from '#ui/icons.ts';
import { Pager } from '#ui/lists/Pager.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { focusTypeLabels } from './radarLabels.records.ts';
import { TwoPlaceholders } from './RadarPieces.tsx';
import { focusKey } from './radarWorker.records.ts';
import type { CompanyRadar } from './useCompanyRadar.ts';

const pagerLabels = {
  pages: 'Pagine delle sorgenti',
  previous: 'Opportunità precedenti',
  next: 'Altre opportunità',
};

/** The company's own opportunities, of which one can be laid beside every talent. */
export function RadarSources({ radar }: { radar: CompanyRadar }) {
  const { phase, data, page } = radar.sources;
  // This is the choice as the filter holds it. Its title is read from radar.data, so it can be
  // missing until the talents have been read.
  const { focus } = radar.filters;
  // Each block has its own condition. The text for no sources needs data with a length of 0, so it
  // stays away while data is still undefined. A chip is marked by comparing focusKey values, not
  // objects, because the chosen source and the listed one need not be the same object. The row for
  // removing the choice depends on the filter alone, so it stays when the chosen source is on
  // another page.
  return (
    <Card as="section" aria-label="Criteri di confronto" className="flex flex-col gap-3">
      <div>
        <h2 className="text-base font-semibold">
          Confronta con una ricerca, un progetto o un annuncio
        </h2>
        <p className="text-xs text-muted">
          Scegli una ricerca abilitata al Radar, un progetto pubblico disponibile o un annuncio
          attivo dello stesso percorso.
        </p>
      </div>
      {phase === 'loading' && <TwoPlaceholders label="Caricamento opportunità…" height="h-9" />}
      {phase === 'error' && (
        <ErrorBox unasked>Sorgenti non disponibili. Aggiorna il Radar.</ErrorBox>
      )}
      {data?.focuses.length === 0 && (
        <p className="text-muted">
          Nessuna sorgente disponibile. Per le ricerche aziendali scegli il percorso e abilita il
          confronto nel profilo azienda.
        </p>
      )}
      {data && data.focuses.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {data.focuses.map((one) => (
            <Chip
              key={focusKey(one)}
              selected={focus !== null && focusKey(focus) === focusKey(one)}
              onClick={() => radar.selectFocus(one)}
            >
              {focusTypeLabels[one.type]} · {one.title}
            </Chip>
          ))}
        </div>
      )}
      {data && (
        <Pager
          labels={pagerLabels}
          page={page}
          hasNext={data.has_more}
          onPageChange={radar.turnSourcesTo}
        />
      )}
      {focus && (
        <div className="flex flex-wrap items-center justify-between gap-2 border-t border-line pt-3">
          <p className="font-semibold">
            {radar.data?.focus && `Confronto selezionato: ${radar.data.focus.title}`}
          </p>
          <Button size="sm" icon={CloseIcon} onClick={() => radar.selectFocus(null)}>
            Rimuovi confronto
          </Button>
        </div>
      )}
    </Card>
  );
}
