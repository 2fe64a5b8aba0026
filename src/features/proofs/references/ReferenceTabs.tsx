/*
 * Sorts a profile's references into three tabs, all driven by one table whose filters supply the
 * rows, the counts in the labels and the search for the tab that holds a given reference. Received
 * and requested references use the shared card in its owner view, while requests to write get a
 * card of their own. Steps go to the proofs workflow with the reference's id added, and a
 * rejection must be confirmed first. The selected tab and the writing of a reference belong to the
 * parent.
 */
import { TabPanel, Tabs } from '#ui/choices/Tabs.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { EditIcon, ProfessionalIcon, SendIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { ProofWorkflowState } from '../workflow/useProofWorkflow.ts';
import type { ProfessionalReference, ReferencesData } from './reference.records.ts';
import { ReferenceCard, ReferenceList, RequestMessage, UntiedNote } from './ReferenceCard.tsx';
import type { ReferenceChoice, ReferenceStep } from './referenceCommands.records.ts';

/**
 * The write tab uses this same filter, so a count taken with it agrees with the number in that
 * tab's label.
 */
export const waitingRequests = (data: ReferencesData) =>
  data.to_write.filter(({ status }) => status === 'requested');

export type ReferenceTab = 'received' | 'requested' | 'write';

/**
 * The order here is the order of the tabs. The ids are literal types, which lets tabOf return a
 * ReferenceTab without a cast.
 */
const referenceTabs = [
  {
    id: 'received' as const,
    label: 'Ricevute',
    // This filter and the one of the next tab are opposites, so each received reference sits in
    // exactly one of the two. Accepting a submitted reference moves it here.
    rowsOf: (data: ReferencesData) => data.received.filter(({ status }) => status === 'accepted'),
    empty: {
      icon: ProfessionalIcon,
      title: 'Nessuna referenza accettata',
      text: 'Le referenze accettate restano qui, sia private sia pubbliche secondo la tua scelta.',
    },
  },
  {
    id: 'requested' as const,
    label: 'Richieste',
    rowsOf: (data: ReferencesData) => data.received.filter(({ status }) => status !== 'accepted'),
    empty: {
      icon: SendIcon,
      title: 'Nessuna richiesta nell’elenco',
      text: 'Puoi richiedere una referenza a un collegamento accettato.',
    },
  },
  {
    id: 'write' as const,
    label: 'Da scrivere',
    rowsOf: waitingRequests,
    empty: {
      icon: EditIcon,
      title: 'Nessuna referenza da scrivere',
      text: 'Quando un collegamento ti invierà una richiesta, apparirà qui.',
    },
  },
];

/**
 * Replaces the empty text for a company in the two tabs about receiving; the write tab keeps its
 * own, since a company can be asked to write.
 */
const onlyForWorkers = 'Le referenze parlano di persone: la tua azienda le scrive e non ne riceve.';

/** Where the page shows it. Null once it is there no more, as after a withdrawal. */
export const tabOf = (data: ReferencesData, id: string): ReferenceTab | null =>
  referenceTabs.find(({ rowsOf }) => rowsOf(data).some((row) => row.id === id))?.id ?? null;

/**
 * With mayAct false the references stay readable but lose their buttons. The parent must change
 * tab in response to onTabChange, as no selection is kept here.
 */
interface ReferenceTabsProps {
  tab: ReferenceTab;
  onTabChange(tab: ReferenceTab): void;
  data: ReferencesData;
  proofs: Pick<ProofWorkflowState<ReferencesData, ReferenceChoice>, 'isLocked' | 'mutate'>;
  mayAct: boolean;
  ownWorkerId: string | undefined;
  onWrite(reference: ProfessionalReference): void;
}

export function ReferenceTabs(props: ReferenceTabsProps) {
  const { data, proofs, mayAct } = props;
  const isCompany = data.context.context_type === 'company';
  // Rows are worked out once per render and shared by label and panel, so the count and the list
  // cannot disagree.
  const tabs = referenceTabs.map((tab) => ({ ...tab, rows: tab.rowsOf(data) }));
  async function take(step: ReferenceStep, { id, author }: ProfessionalReference): Promise<void> {
    const question = {
      title: `Rifiutare la referenza di ${author.name}?`,
      text: 'Quello che ha scritto va perso. Per riaverlo dovresti chiedere un’altra referenza.',
      confirm: 'Rifiuta referenza',
      tone: 'red',
    } as const;
    // Only a rejection asks first, and a declined question ends here without a change. Accepting,
    // withdrawing and changing visibility go straight through.
    if (step.action === 'reject' && !(await confirm(question))) return;
    await proofs.mutate({ ...step, reference_id: id });
  }
  // A missing right removes the buttons by passing no handler; a locked workflow only disables
  // them.
  const received = (reference: ProfessionalReference) => (
    <ReferenceCard
      key={reference.id}
      reference={reference}
      ownerView
      busy={proofs.isLocked}
      onAction={mayAct ? (step) => void take(step, reference) : undefined}
    />
  );
  const toWrite = (reference: ProfessionalReference) => (
    <RequestCard key={reference.id} reference={reference} {...props} />
  );
  // Three rows give a label such as 'Ricevute · 3', while an empty tab shows the bare label
  // without a zero.
  return (
    <Tabs<ReferenceTab>
      label="Sezioni Referenze"
      value={props.tab}
      onValueChange={props.onTabChange}
      items={tabs.map(({ id, label, rows }) => ({
        value: id,
        label: rows.length > 0 ? `${label} · ${rows.length}` : label,
      }))}
    >
      {tabs.map(({ id, label, rows, empty }) => (
        <TabPanel key={id} value={id} className="pt-4">
          <h2 className="sr-only">{label}</h2>
          {rows.length === 0 ? (
            <Empty {...empty} {...(isCompany && id !== 'write' && { text: onlyForWorkers })} />
          ) : (
            <ReferenceList references={rows}>{id === 'write' ? toWrite : received}</ReferenceList>
          )}
        </TabPanel>
      ))}
    </Tabs>
  );
}

/**
 * A request whose connection is gone keeps its buttons visible but disabled through the fieldset.
 * Declining changes data at once and therefore also waits for the lock, whereas writing only calls
 * onWrite.
 */
function RequestCard(props: ReferenceTabsProps & { reference: ProfessionalReference }) {
  const { reference, proofs, mayAct, ownWorkerId, onWrite } = props;
  // Hides the write button when the reference would be about the user's own worker profile;
  // declining remains possible. Without an own worker id, no request that names a target counts as
  // own.
  const isOwn = reference.target_context_id === ownWorkerId;
  const isTied = reference.is_verified_relationship;
  return (
    <Card as="article" className="flex flex-col gap-3">
      <h3 className="font-semibold">Referenza per {reference.target_name || 'questo profilo'}</h3>
      <RequestMessage of={reference} />
      {!isTied && <UntiedNote />}
      {isTied && isOwn && (
        <Note>È il tuo profilo: la referenza può scriverla un altro del team.</Note>
      )}
      {mayAct && (
        <fieldset disabled={!isTied} className="flex flex-wrap gap-2">
          {!isOwn && (
            <Button size="sm" icon={EditIcon} onClick={() => onWrite(reference)}>
              Scrivi referenza
            </Button>
          )}
          <Button
            size="sm"
            variant="plain"
            tone="red"
            disabled={proofs.isLocked}
            onClick={() => void proofs.mutate({ action: 'decline', reference_id: reference.id })}
          >
            Rifiuta richiesta
          </Button>
        </fieldset>
      )}
    </Card>
  );
}
