import { useState } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { BackIcon, NextIcon, RetryIcon, SaveIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { Pager } from '#ui/lists/Pager.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { pathLabels } from '../radar/radarLabels.records.ts';
import { TwoPlaceholders } from '../radar/RadarPieces.tsx';
import { viewerKey } from '../radar/radarRuntime.records.ts';
import { pipelineStageLabels, type TalentPipelinePage } from './pipeline.records.ts';
import type { PipelineService } from './pipelineCommands.records.ts';
import { SavedTalent } from './SavedTalent.tsx';
import {
  type TalentPipeline,
  type TalentPipelineInput,
  useTalentPipeline,
} from './useTalentPipeline.ts';

interface SheetProps extends Omit<TalentPipelineInput, 'open' | 'workerId'> {
  workerId?: string;
  label?: string;
}
type ButtonProps = Omit<SheetProps, 'service'> & { service: PipelineService | null | undefined };

export function SavedTalentsButton({ service, ...props }: ButtonProps) {
  if (!service || props.acting.context_type !== 'company') return null;
  const key = JSON.stringify([viewerKey(props), props.path, props.workerId]);
  return <SavedTalentsSheet key={key} {...props} service={service} />;
}

function SavedTalentsSheet({ label = 'Apri talenti salvati', workerId, ...props }: SheetProps) {
  const [open, setOpen] = useState(false);
  const [picked, setPicked] = useState<string | null>(null);
  const pipeline = useTalentPipeline({ ...props, open, workerId: workerId ?? picked });
  const { phase, data, saving } = pipeline;
  return (
    <>
      <Button variant="outline" icon={SaveIcon} onClick={() => setOpen(true)}>
        {label}
      </Button>
      <Sheet
        editor
        data-no-swipe-back
        open={open}
        onClose={() => saving || setOpen(false)}
        closeLabel="Chiudi selezione talenti"
        title={`Selezione talenti · ${pathLabels[props.path]}`}
        description="Talenti salvati dal Radar con i consensi attuali. Nessuna selezione o esclusione automatica."
      >
        <div className="flex flex-col gap-4">
          {picked && (
            <Button
              size="sm"
              icon={BackIcon}
              disabled={saving}
              className="self-start"
              onClick={() => setPicked(null)}
            >
              Torna ai talenti salvati
            </Button>
          )}
          {open && phase === 'waiting' && <p>Seleziona un profilo azienda pronto.</p>}
          {phase === 'loading' && (
            <TwoPlaceholders label="Verifica talenti e permessi…" height="h-14" />
          )}
          {(phase === 'error' || phase === 'uncertain') && (
            <ErrorBox
              unasked={phase === 'error'}
              retryLabel="Aggiorna selezione"
              busy={pipeline.isReading}
              onRetry={pipeline.refresh}
            >
              {phase === 'error'
                ? 'Talento, consensi o permessi non disponibili. Aggiorna gli accessi.'
                : 'Risultato non confermato. Aggiorna per verificare prima di riprovare.'}
            </ErrorBox>
          )}
          {data && <Selection data={data} pipeline={pipeline} onPick={setPicked} />}
        </div>
      </Sheet>
    </>
  );
}

interface SelectionProps {
  data: TalentPipelinePage;
  pipeline: TalentPipeline;
  onPick(workerId: string): void;
}

function Selection(props: SelectionProps) {
  const { data, pipeline } = props;
  return (
    <>
      {pipeline.isChoiceInvalid && (
        <ErrorBox>Scelta non valida. Controlla la motivazione e la revisione umana.</ErrorBox>
      )}
      {!data.canManage && <Note>Accesso in sola lettura.</Note>}
      {pipeline.pendingIntent && (
        <CommandNotice
          retryLabel="Verifica invio precedente"
          onRetry={data.canManage ? pipeline.recover : undefined}
        >
          Un invio attende conferma. Verifica lo stesso invio prima di aggiungere altre modifiche.
        </CommandNotice>
      )}
      {data.worker ? <SavedTalent data={data} pipeline={pipeline} /> : <SavedList {...props} />}
      <output className="sr-only">{pipeline.saving && 'Salvataggio e verifica…'}</output>
      <Button variant="plain" icon={RetryIcon} busy={pipeline.saving} onClick={pipeline.refresh}>
        Aggiorna selezione
      </Button>
    </>
  );
}

const pagerLabels = {
  pages: 'Pagine della selezione',
  previous: 'Talenti precedenti',
  next: 'Altri talenti salvati',
};

function SavedList({ data, pipeline: { page, start, turnTo }, onPick }: SelectionProps) {
  return (
    <>
      <div ref={start} className="text-xs text-muted">
        Ordine neutro. Se una persona revoca il consenso o non è più disponibile nel Radar, i suoi
        dati e le note vengono nascosti.
      </div>
      {data.participation !== 'active' && (
        <Note tone="amber">Attiva il Radar aziendale per vedere i talenti salvati.</Note>
      )}
      {data.items.length === 0 ? (
        <Empty icon={SaveIcon} title="Nessun talento salvato disponibile." />
      ) : (
        <Card list>
          {data.items.map(({ id, worker, stage }) => (
            <ListRow
              key={id}
              aria-label={`${worker.full_name} · ${pipelineStageLabels[stage]}`}
              start={<AvatarImage identity={worker} name={worker.full_name} label="" size={40} />}
              title={worker.full_name}
              text={pipelineStageLabels[stage]}
              end={<NextIcon />}
              onClick={() => onPick(worker.id)}
            />
          ))}
        </Card>
      )}
      <Pager labels={pagerLabels} page={page} hasNext={data.hasMore} onPageChange={turnTo} />
    </>
  );
}
