import { type FormEvent, useEffect, useState } from 'react';
import { createLatest } from '#core/data/currency.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { JobsIcon, SearchIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { type JobSearch, readSharedJob, searchJobs } from './sharedJob.adapter.ts';
import { buildSharedJobLink, type JobService, opportunityLabels } from './sharedJob.records.ts';

interface PickerProps {
  service: JobService;
  scope: PostScope;
  onSelect(link: string): void;
  onClose(): void;
}

export function SharedJobPicker({ service, scope, onSelect, onClose }: PickerProps) {
  /** The search of every page up to the one that is shown. */
  const [pages, setPages] = useState<JobSearch[]>([{ opportunity_scope: 'flash', search: '' }]);
  const [choice, setChoice] = useState<'open' | 'checking' | 'failed'>('open');
  const [choices] = useState(() => createLatest());
  useEffect(() => choices.retire, [choices]);
  const asked = pages.at(-1)!;
  const kind = asked.opportunity_scope;
  const found = useResource({
    key: JSON.stringify(asked),
    read: () => searchJobs(service, scope, asked),
  });
  const page = found.value;
  const isChoosing = choice === 'checking';
  const isLoading = !page && !found.error;

  function search(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault();
    const form = new FormData(event.currentTarget);
    const opportunity_scope = form.get('kind') === 'career' ? 'career' : 'flash';
    setChoice('open');
    setPages([{ opportunity_scope, search: (form.get('search') as string).trim() }]);
  }

  async function choose(id: string): Promise<void> {
    const isCurrent = choices.begin();
    setChoice('checking');
    try {
      await readSharedJob(service, scope, { id, opportunityScope: kind });
      if (isCurrent()) onSelect(buildSharedJobLink(id, kind));
    } catch {
      setChoice('failed');
    }
  }

  return (
    <Sheet
      flush
      editor
      height={85}
      onClose={onClose}
      title="Condividi un annuncio"
      description="Cerca tra gli annunci pubblici Flash e Carriera disponibili al tuo profilo. Il destinatario ne verificherà la disponibilità."
      footer={
        <>
          <output className="mr-auto self-center text-xs text-muted">
            {opportunityLabels[kind]} · Pagina {pages.length}
          </output>
          <Button
            size="sm"
            disabled={isChoosing || pages.length === 1}
            onClick={() => setPages(pages.slice(0, -1))}
          >
            Precedenti
          </Button>
          <Button
            size="sm"
            disabled={isChoosing || !page?.has_more}
            onClick={() => setPages([...pages, { ...asked, cursor: page?.next_cursor }])}
          >
            Successivi
          </Button>
        </>
      }
    >
      <form className="grid grid-cols-2 gap-2 px-4 pt-1 pb-3" onSubmit={search}>
        <Field
          hideLabel
          name="search"
          label="Cerca annuncio"
          placeholder="Titolo, ruolo o parola chiave"
          icon={SearchIcon}
          maxLength={200}
          disabled={isChoosing}
          className="col-span-2"
        />
        <Select hideLabel name="kind" label="Tipo di opportunità" disabled={isChoosing}>
          <option value="flash">Flash</option>
          <option value="career">Carriera</option>
        </Select>
        <Button type="submit" variant="filled" busy={isLoading} disabled={isChoosing}>
          Cerca annunci
        </Button>
      </form>
      {choice === 'failed' && (
        <ErrorBox className="mx-4 mb-2">
          Annuncio non disponibile per la condivisione. Verifica la sua visibilità.
        </ErrorBox>
      )}
      {found.error !== null && (
        <ErrorBox className="mx-4" onRetry={() => void found.refresh()}>
          Annunci non disponibili.
        </ErrorBox>
      )}
      {isLoading && <Loading label="Caricamento annunci…" />}
      {page?.jobs.length === 0 && (
        <Empty icon={JobsIcon} title="Nessun annuncio disponibile per questi criteri." />
      )}
      {page?.jobs.map(({ id, title, _author }) => (
        <ListRow
          key={id}
          title={title}
          text={`${_author?.name} · ${opportunityLabels[kind]}`}
          start={<JobsIcon />}
          disabled={isChoosing}
          onClick={() => void choose(id)}
        />
      ))}
    </Sheet>
  );
}
