/*
 * Opens a sheet in which endorsements are read, sent, withdrawn, moderated and shown or hidden.
 * useProofWorkflow supplies the loaded list and the mutate call, and the mode of that list decides
 * which parts appear. Steps from a card and new endorsements from the form both go through mutate,
 * which gets a choice without a revision; that is added when the command is built from the list.
 * The same workflow state locks the cards and the form together.
 */
import { isActingRole } from '#core/identity/scope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { ProofNotice, ReadOnlyNote } from '../workflow/ProofNotice.tsx';
import { useProofForm } from '../workflow/useProofForm.ts';
import { type ProofWorkflowState, useProofWorkflow } from '../workflow/useProofWorkflow.ts';
import type { ProofBinding } from '../workflow/workflow.records.ts';
import { type EndorsementList, isStanding, type SkillEndorsement } from './endorsement.records.ts';
import { EndorsementCard } from './EndorsementCard.tsx';
import {
  authoredEndorsementDescriptor,
  type EndorsementChoice,
  endorsementDescriptor,
  type EndorsementService,
  type EndorsementStep,
} from './endorsementCommands.records.ts';

const texts = {
  loading: 'Caricamento conferme…',
  unavailable: 'Conferme non disponibili per questa identità o relazione.',
  uncertain: 'Salvataggio non confermato: aggiorna prima di riprovare.',
  refresh: 'Aggiorna conferme',
};
/**
 * Given as the denied text only when there is a target, since it speaks of a relation between two
 * parties.
 */
const apart = 'Non siete più collegati, oppure le competenze non sono più visibili.';

interface EndorsementsDialogProps extends ProofBinding<EndorsementService> {
  open: boolean;
  /** What the acting context has sent, to whomever. Else those of the target, or its own. */
  authored?: boolean;
  /**
   * Held back while a save is under way, so a request to close does nothing until it ends.
   */
  onClose(): void;
}

export default function EndorsementsDialog(props: EndorsementsDialogProps) {
  const { open, authored, onClose } = props;
  // The descriptor settles which list is read: authored takes everything sent by the acting
  // context, whatever the target. Otherwise a target gives the endorsements sent to it, and no
  // target gives those received.
  const proofs = useProofWorkflow(
    props,
    authored ? authoredEndorsementDescriptor : endorsementDescriptor,
  );
  return (
    <Sheet
      editor
      open={open}
      title={authored ? 'Le tue conferme inviate' : 'Conferme delle competenze'}
      closeLabel="Chiudi conferme"
      onClose={() => !proofs.saving && onClose()}
    >
      <div className="flex flex-col gap-4">
        <p className="text-pretty text-muted">
          Opinioni dei collegamenti professionali: non sono verifiche indipendenti e non influiscono
          automaticamente sul Radar. Il destinatario decide se accettarle e renderle pubbliche.
        </p>
        <ProofNotice proofs={proofs} texts={{ ...texts, denied: props.target && apart }} />
        {proofs.data && (
          <Endorsements
            list={proofs.data}
            proofs={proofs}
            mayAct={isActingRole(props.scope.role)}
          />
        )}
      </div>
    </Sheet>
  );
}

interface ListProps {
  list: EndorsementList;
  proofs: ProofWorkflowState<unknown, EndorsementChoice>;
}

/**
 * Works from the mode in the loaded reply, not from the dialog's props. Both list_target and
 * list_authored count as the sending side, but only list_target gets the form, because a new
 * endorsement needs one known worker.
 */
function Endorsements({ list, proofs, mayAct }: ListProps & { mayAct: boolean }) {
  const { mode, endorsements } = list;
  const isSender = mode !== 'list_incoming';
  const none = isSender ? 'Non hai ancora inviato conferme.' : 'Nessuna conferma ricevuta.';
  async function take(step: EndorsementStep, { id, author }: SkillEndorsement): Promise<void> {
    const question = {
      title: `Rifiutare la conferma di ${author.name}?`,
      text: 'Non potrai più accettarla: solo chi l’ha scritta può inviarne un’altra.',
      confirm: 'Rifiuta',
      tone: 'red',
    } as const;
    // Only a rejection asks first, as the recipient cannot undo it. Accepting, hiding and
    // withdrawing go straight to mutate.
    const rejects = step.action === 'moderate' && step.decision === 'rejected';
    if (rejects && !(await confirm(question))) return;
    // The card's step names no endorsement, so the id is joined to it here to make a full choice.
    await proofs.mutate({ ...step, endorsement_id: id });
  }
  return (
    <>
      {mode === 'list_authored' && (
        <Note>
          Qui trovi solo ciò che hai inviato. Puoi ritirarlo anche se il profilo o il collegamento
          non sono più disponibili.
        </Note>
      )}
      {!mayAct && <ReadOnlyNote />}
      {mayAct && mode === 'list_target' && <EndorsementForm list={list} proofs={proofs} />}
      <SectionHeading level={3} text={endorsements.length === 0 && none}>
        {isSender ? 'Le tue conferme' : 'Conferme ricevute'}
      </SectionHeading>
      {endorsements.map((endorsement) => (
        <EndorsementCard
          key={endorsement.id}
          {...{ endorsement, mode, mayAct }}
          isLocked={proofs.isLocked}
          onStep={(step) => void take(step, endorsement)}
        />
      ))}
      {proofs.phase === 'ready' && (
        <Button variant="plain" icon={RetryIcon} disabled={proofs.saving} onClick={proofs.refresh}>
          {texts.refresh}
        </Button>
      )}
    </>
  );
}

/**
 * Offers the skills that have no standing endorsement in the list. The stored skill stays empty
 * until something is chosen or typed, and until then the first free skill is used.
 */
function EndorsementForm({ list, proofs }: ListProps) {
  const form = useProofForm(`${proofs.key} new`, { skill: '', comment: '' });
  // Pending and approved endorsements block their skill; rejected and revoked ones free it again.
  // buildEndorsementCommand applies the same rule, so a skill offered here is not refused there as
  // already confirmed.
  const taken = new Set(list.endorsements.filter(isStanding).map(({ skill_key }) => skill_key));
  const skills = list.skills.filter(({ skill_key }) => !taken.has(skill_key));
  // With skills A and B free and nothing stored, A is chosen, and the first typed letter stores A
  // along with the comment. If A then leaves the list, nothing is chosen: the select asks for a
  // skill, sending is disabled and the text stays. It does not slide over to B.
  const { skill, comment } = form.values;
  // What was written about one skill is never sent for the next one of the list.
  const chosen = skill ? skills.find(({ skill_key }) => skill_key === skill) : skills[0];

  // Takes the key as an argument, so the choice keeps the skill that was selected at submit, even
  // if the list changes while the request runs.
  async function send(skill_key: string): Promise<void> {
    // Outer blanks are dropped before sending. An empty comment is allowed, since
    // endorsementComment accepts a length of zero.
    const choice = { action: 'create', skill_key, comment: comment.trim() } as const;
    // A falsy result leaves the form open with its text and shows no toast, so the writer can try
    // again.
    if (!(await proofs.mutate(choice))) return;
    form.close();
    toast.success('Conferma inviata');
  }

  // The last skill may go while somebody writes about it.
  const hasForm = skills.length > 0 || comment !== '';

  return (
    <Card className="flex flex-col gap-3">
      <SectionHeading
        level={3}
        text={skills.length === 0 && 'Nessuna nuova competenza disponibile da confermare.'}
      >
        Invia una conferma privata
      </SectionHeading>
      {hasForm && (
        <KeptForm
          form={form}
          busy={proofs.isBusy}
          locked={proofs.isLocked}
          onSubmit={() => chosen && void send(chosen.skill_key)}
        >
          <Select
            label="Competenza"
            aria-label="Competenza da confermare"
            {...form.field('skill')}
            value={chosen?.skill_key ?? ''}
          >
            {!chosen && <option value="">Scegli una competenza</option>}
            {skills.map(({ skill_key, skill_name }) => (
              <option key={skill_key} value={skill_key}>
                {skill_name}
              </option>
            ))}
          </Select>
          <TextArea
            label="Cosa hai osservato"
            aria-label="Osservazione sulla competenza"
            hint="Scrivi solo fatti professionali pertinenti, senza dati sensibili."
            maxLength={1000}
            value={comment}
            onChange={({ target }) =>
              form.change({ comment: target.value, skill: chosen?.skill_key ?? skill })
            }
          />
          <Button
            // Once one skill is confirmed, it stands for the next: a second tap was not meant for that.
            key={chosen?.skill_key}
            type="submit"
            variant="filled"
            disabled={proofs.isLocked || !chosen}
          >
            Invia conferma
          </Button>
        </KeptForm>
      )}
    </Card>
  );
}
