import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { MutationStatus } from '../store/store.records.ts';

export interface DraftControls {
  /** Under which what is typed is kept. */
  fieldsKey: string;
  mutationStatus: MutationStatus;
  canSend: boolean;
  isReading: boolean;
  /** The agenda was read again after the refusal, so the draft can be laid over it. */
  isReloaded: boolean;
  onCancel(): void;
  onRetry(): void;
  onReload(): void;
  onUseReloaded(): void;
}

export type OutcomeTexts = Record<'conflict' | 'invalid' | 'uncertain', string>;

interface DraftOutcomeProps {
  controls: DraftControls;
  texts: OutcomeTexts;
  retryLabel: string;
}

/** Why a draft is still open after it was sent, with the one next step. */
export function DraftOutcome({ controls, texts, retryLabel }: DraftOutcomeProps) {
  const { mutationStatus: status, isReloaded } = controls;
  if (status === 'uncertain') {
    return (
      <CommandNotice retryLabel={retryLabel} onRetry={controls.onRetry}>
        {texts.uncertain}
      </CommandNotice>
    );
  }
  if (status !== 'conflict' && status !== 'invalid') return null;
  return (
    <ErrorBox
      busy={controls.isReading}
      retryLabel={isReloaded ? 'Usa lo stato ricaricato' : 'Ricarica agenda'}
      onRetry={isReloaded ? controls.onUseReloaded : controls.onReload}
    >
      {texts[status]}
    </ErrorBox>
  );
}
