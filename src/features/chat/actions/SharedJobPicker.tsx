/*
 * Lets a user search public jobs and pick one to share as a link. The form feeds the discovery
 * hook, which supplies the filters, the page and the phase for the list and footer. Picking a row
 * first reads that job again through readSharedJob, and only a successful read that is still
 * current passes a link to the owner. During that check the form, the rows and the page buttons
 * are disabled.
 */
import { type FormEvent, useEffect, useState } from 'react';
import { createLatest } from '#core/data/currency.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import type { DiscoveryService } from '#features/jobs/discovery/discovery.records.ts';
import {
  type JobDiscoveryOptions,
  useJobDiscovery,
} from '#features/jobs/discovery/useJobDiscovery.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { JobsIcon, SearchIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { buildSharedJobLink, opportunityLabels, readSharedJob } from './sharedJob.records.ts';

interface PickerProps {
  service: DiscoveryService;
  viewer: Pick<JobDiscoveryOptions, 'accountId' | 'authGeneration' | 'scope'>;
  scope: PostScope;
  onSelect(link: string): void;
  onClose(): void;
}

export function SharedJobPicker({ service, viewer, scope, onSelect, onClose }: PickerProps) {
  const discovery = useJobDiscovery({ ...viewer, acting: actingAs(scope), service });
  // Goes from 'open' to 'checking' when a row is pressed, and to 'failed' if the read rejects.
  // After a success it stays at 'checking', so the controls remain disabled until the owner
  // removes the picker.
  const [choice, setChoice] = useState<'open' | 'checking' | 'failed'>('open');
  const [typed, setTyped] = useState('');
  // The lazy initializer creates the tracker once, so every render and every choice shares the
  // same one.
  const [choices] = useState(() => createLatest());
  // Hands retire to React as the cleanup, which runs when the picker unmounts. choose() asks
  // isCurrent() before it calls onSelect, so a read that outlasts the picker has a way to find
  // out.
  useEffect(() => choices.retire, [choices]);
  const { phase, data: page } = discovery;
  // Comes from the discovery filters, not from the select, which may have been changed without a
  // new search. If the list was searched as 'flash' and the select now says 'career', a pressed
  // row is still read, labelled and linked as 'flash'.
  const kind = discovery.filters.opportunity_scope;
  const isChoosing = choice === 'checking';
  const isLoading = phase === 'waiting' || phase === 'loading';

  function search(event: FormEvent<HTMLFormElement>): void {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // The select is uncontrolled, so its value is read from the form at submit time. Everything
    // but 'career', including a missing value, becomes 'flash', which also narrows the type.
    const chosen = new FormData(event.currentTarget).get('kind');
    const opportunity_scope = chosen === 'career' ? 'career' : 'flash';
    // Clears the notice left by a failed choice, which would make no sense above new results.
    setChoice('open');
    discovery.search({ opportunity_scope, search: typed.trim() });
  }

  async function choose(id: string): Promise<void> {
    const isCurrent = choices.begin();
    setChoice('checking');
    try {
      // The job it returns is not used: the await is there so that a rejection skips the link and
      // lands in the catch.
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
            {opportunityLabels[kind]} · Pagina {discovery.page}
          </output>
          <Button
            size="sm"
            disabled={isChoosing || discovery.page === 1}
            onClick={() => discovery.turnTo(discovery.page - 1)}
          >
            Precedenti
          </Button>
          <Button
            size="sm"
            disabled={isChoosing || !page?.has_more}
            onClick={() => discovery.turnTo(discovery.page + 1)}
          >
            Successivi
          </Button>
        </>
      }
    >
      <form className="grid grid-cols-2 gap-2 px-4 pt-1 pb-3" onSubmit={search}>
        <Field
          hideLabel
          label="Cerca annuncio"
          placeholder="Titolo, ruolo o parola chiave"
          icon={SearchIcon}
          maxLength={200}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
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
      {phase === 'error' && (
        <ErrorBox className="mx-4" busy={discovery.isReading} onRetry={discovery.refresh}>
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
