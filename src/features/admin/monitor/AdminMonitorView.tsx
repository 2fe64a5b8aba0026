/*
 * Turns a checked overview into cards: one per queue, then one for automation settings and
 * catalogue verdicts. It has no state and starts nothing; codes from the reply are looked up in
 * the tables at the top to get Italian labels. Because the reply was checked for its exact keys
 * beforehand, the components index those tables directly without a fallback.
 */
import { formatDate, formatNumber } from '#core/display/format.ts';
import { cx } from '#ui/cx.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { type AdminMonitorOverview, monitorQueues } from './monitor.records.ts';

/**
 * Serves both the queue counts and the CNEL state, so the two share wording for codes such as
 * 'queued'. The string index type means a missing code is not caught by the compiler and would
 * show as a blank label.
 */
const stateLabels: Record<string, string> = {
  idle: 'In attesa',
  queued: 'In coda',
  leased: 'In elaborazione',
  completed: 'Completato',
  failed: 'Tentativi terminati con errore',
  unknown: 'Esito da riconciliare',
  pending_delete: 'Rimozione da completare',
  requested: 'Richiesta',
  quiesced: 'Operazioni sospese',
  frozen: 'Dati congelati',
  files_deleted: 'File rimossi',
  data_deleted: 'Dati rimossi',
};

/**
 * The keys must match those of the overview's catalog; a missing one would leave just the colon
 * before the pill.
 */
const catalogLabels: Record<string, string> = {
  erasure: 'Cancellazione account',
  ephemeral: 'Stories e Reel',
  flash: 'Flash',
};

/**
 * `as const` keeps each tone a literal, and the lookup by verdict fails to compile if a new
 * verdict has no entry here.
 */
const verdicts = {
  matched: { label: 'Corrispondente', tone: 'green' },
  drift: { label: 'Da revisionare', tone: 'amber' },
  unapproved: { label: 'Non approvato', tone: 'grey' },
} as const;

export function AdminMonitorView({ overview }: { overview: AdminMonitorOverview }) {
  return (
    <>
      <p className="text-xs text-muted">
        Ultima lettura: {formatDate(overview.generated_at, 'dateTime')}. I conteggi descrivono lo
        stato registrato, non attestano una consegna esterna.
      </p>
      <div className="grid gap-3 sm:grid-cols-2">
        {overview.queues.map((queue) => (
          <QueueCard key={queue.key} queue={queue} />
        ))}
      </div>
      <Configurations overview={overview} />
      <Note>
        I log degli errori runtime e la cronologia delle esecuzioni cron non sono raccolti da questa
        capacità. Non vengono mostrate statistiche ricostruite o log personali.
      </Note>
    </>
  );
}

/**
 * The title comes from monitorQueues and not from the reply. Rows follow the order of the keys in
 * the reply, not the order listed in monitorQueues. A zero is muted and other counts are bold, so
 * with queued 4 and failed 0 only the 4 stands out. A null date means nothing is waiting.
 */
function QueueCard({ queue }: { queue: AdminMonitorOverview['queues'][number] }) {
  const { title } = monitorQueues[queue.key];
  return (
    <Card as="article" aria-label={title} className="flex flex-col gap-2">
      <h3 className="text-base font-semibold">{title}</h3>
      <dl className="flex grow flex-col gap-1">
        {Object.entries(queue.counts).map(([name, value]) => (
          <div key={name} className="flex justify-between gap-3">
            <dt>{stateLabels[name]}</dt>
            <dd className={cx('tabular-nums', value ? 'font-bold' : 'text-muted')}>
              {formatNumber(value)}
            </dd>
          </div>
        ))}
      </dl>
      <p className="border-t border-line pt-2 text-xs text-muted">
        {queue.oldest_pending_at
          ? `Prima voce in attesa: ${formatDate(queue.oldest_pending_at, 'dateTime')}`
          : 'Nessuna voce in attesa registrata.'}
      </p>
    </Card>
  );
}

/**
 * The endings are masculine, to agree with Flash and the CNEL consumer. The media cleanup is
 * feminine in Italian, which is why its line spells out its own words.
 */
const switched = ({ enabled }: { enabled: boolean }) => (enabled ? 'abilitato' : 'disabilitato');

/**
 * Switches are shown as reported and are independent of each other: Flash can read as disabled
 * while its digest reads as active. The catalogue section loops over the reply's entries, one pill
 * per verdict, with both text and tone taken from the same table entry.
 */
function Configurations({ overview }: { overview: AdminMonitorOverview }) {
  const { flash, cnel, ephemeral_cleanup } = overview.automation;
  return (
    <Card className="flex flex-col gap-2">
      <h3 className="text-base font-semibold">Configurazioni osservate</h3>
      <p>
        Flash: {switched(flash)}; digest {flash.digest_enabled ? 'attivo' : 'in pausa'}, scadenze{' '}
        {flash.expiring_enabled ? 'attive' : 'in pausa'}.
      </p>
      <p>
        Consumer CNEL: {switched(cnel)}; stato {stateLabels[cnel.state]}.
      </p>
      <p>Pulizia media effimeri: {ephemeral_cleanup.enabled ? 'abilitata' : 'disabilitata'}.</p>
      <h3 className="mt-1 border-t border-line pt-3 text-base font-semibold">Revisione catalogo</h3>
      {Object.entries(overview.catalog).map(([name, verdict]) => (
        <p key={name} className="flex items-center justify-between gap-3">
          {catalogLabels[name]}:{' '}
          <StatusPill tone={verdicts[verdict].tone}>{verdicts[verdict].label}</StatusPill>
        </p>
      ))}
    </Card>
  );
}
