/*
 * Renders the last onboarding step: intent cards between a heading and the StepPage commands,
 * whose next command here finishes instead of advancing. It keeps no state: the selection, the
 * running flag and the error text come in as props, and a picked card goes back through onSelect.
 */
import { ChoiceCards } from '#ui/forms/ChoiceCards.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { onboardingIntents, type OnboardingIntent } from './onboardingChoices.ts';
import { StepPage } from './StepPage.tsx';

interface FinalIntentStepProps {
  selected: OnboardingIntent | null;
  busy: boolean;
  /**
   * An empty string means no failure. Any text shows the error box, turns the button label into a
   * retry and sets hasFailed.
   */
  error: string;
  onSelect(intent: OnboardingIntent): void;
  onBack(): void;
  onFinish(): void;
}

/**
 * Nothing is passed as disabled, so a null selection does not hold back onFinish. While busy, the
 * cards and the back command are locked too.
 */
export function FinalIntentStep(props: FinalIntentStepProps) {
  const { selected, busy, error, onSelect, onBack, onFinish } = props;
  return (
    <StepPage
      onBack={onBack}
      onNext={onFinish}
      busy={busy}
      locked={busy}
      hasFailed={error !== ''}
      nextLabel={error ? 'Riprova' : 'Entra in Vesk'}
    >
      <SectionHeading
        eyebrow="Ultimo passo"
        text="Scegli da dove partire. Potrai cambiare percorso in qualsiasi momento."
      >
        Il tuo spazio è pronto.
      </SectionHeading>
      {error && <ErrorBox>{error}</ErrorBox>}
      <ChoiceCards
        label="Da dove partire"
        hideLabel
        disabled={busy}
        value={selected}
        onValueChange={onSelect}
        choices={onboardingIntents.map(({ id, icon, title, desc }) => ({
          value: id,
          icon,
          title,
          text: desc,
        }))}
      />
    </StepPage>
  );
}
