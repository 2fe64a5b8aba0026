/*
 * Asks for the last details of a market decision and hands the finished intent to its owner. The
 * action selects the title, the field shown and the shape of the intent: a simulation carries a
 * planned count, the other actions a reason. On submission the entries are checked, the dialog is
 * closed and the intent is passed on; the dialog neither sends it nor waits for its outcome.
 */
import { type SubmitEvent, useState } from 'react';
import { integer } from '#core/data/exact.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import type { MarketIntent, MarketReason } from './market.records.ts';
import { marketDecisionReasons } from './marketRequests.records.ts';

/**
 * The reason is the one first selected. A simulation has one as well, so that the state can start
 * the same way for all actions, but it is not sent.
 */
const actions = {
  simulate: { title: 'Prepara una simulazione', reason: 'training_interest' },
  approve: { title: 'Approva la proposta', reason: 'training_interest' },
  reject: { title: 'Rifiuta la proposta', reason: 'insufficient_evidence' },
  revoke: { title: 'Revoca la decisione', reason: 'withdrawn' },
} as const;

export interface MarketDecision {
  action: keyof typeof actions;
  /** A memory to simulate on, or the simulation to decide. */
  row: { id: string; revision: number; opportunities: number };
}

interface Props {
  decision: MarketDecision;
  open: boolean;
  isLocked: boolean;
  onClose(): void;
  onCommand(intent: MarketIntent): void;
}

export function MarketDecisionDialog({ decision, open, isLocked, onClose, onCommand }: Props) {
  const { action, row } = decision;
  // Kept as text, as typed, so that the field can be empty for a while; it becomes a number at
  // submission.
  const [planned, setPlanned] = useState('1');
  // React reads this starting value at mount only. A dialog that stays mounted while `decision`
  // changes keeps its earlier reason, count and tick, so starting afresh takes a new mount.
  const [reason, setReason] = useState<MarketReason>(actions[action].reason);
  const [isChecked, setIsChecked] = useState(false);

  function submit(event: SubmitEvent): void {
    event.preventDefault();
    const planned_count = Number(planned);
    // The button's own condition is repeated here and the count is checked again. With 3
    // opportunities, `3` passes, while `4`, `2.5` and an empty field, which becomes 0, stop the
    // submission.
    if (isLocked || !isChecked || !integer(1, row.opportunities)(planned_count)) return;
    // Offline, the dialog stays open with its entries, since this comes before `onClose`.
    if (tellOffline()) return;
    // The revision shown goes along with the id, tying the decision to the row as it was read.
    const asRead = { id: row.id, expected_revision: row.revision };
    onClose();
    onCommand(
      action === 'simulate' ? { action, ...asRead, planned_count } : { action, ...asRead, reason },
    );
  }

  return (
    <Dialog
      open={open}
      title={actions[action].title}
      description="Questa scelta registra solo una proposta interna. Non attiva invii, incentivi economici o modifiche al mercato."
      onClose={onClose}
    >
      <form className="flex flex-col gap-3 pt-1" onSubmit={submit}>
        {action === 'simulate' ? (
          <AmountField
            label="Numero di iniziative da valutare"
            hint={`È una tua ipotesi. Puoi indicare da 1 a ${row.opportunities} iniziative.`}
            whole
            required
            min={1}
            max={row.opportunities}
            value={planned}
            onChange={({ target }) => setPlanned(target.value)}
          />
        ) : (
          <Select
            label="Motivo della decisione"
            value={reason}
            onChange={({ target }) => setReason(target.value as MarketReason)}
          >
            {Object.entries(marketDecisionReasons).map(([key, label]) => (
              <option key={key} value={key}>
                {label}
              </option>
            ))}
          </Select>
        )}
        <Check
          label="Ho verificato i dati e voglio registrare questa scelta."
          checked={isChecked}
          onCheckedChange={setIsChecked}
        />
        <Button type="submit" variant="filled" disabled={isLocked || !isChecked}>
          Conferma la scelta
        </Button>
      </form>
    </Dialog>
  );
}
