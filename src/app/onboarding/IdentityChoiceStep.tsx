/*
 * Renders the first onboarding step as cards built from onboardingIdentityChoices. The selection
 * lives in the parent: a picked card calls onSelect, the new value comes back as selected, and
 * only then does the next command open. There is no onBack, so StepPage draws no back button.
 */
import { Chip } from '#ui/marks/Chip.tsx';
import { ChoiceCards } from '#ui/forms/ChoiceCards.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { onboardingIdentityChoices, type OnboardingIdentity } from './onboardingChoices.ts';
import { StepPage } from './StepPage.tsx';

interface IdentityChoiceStepProps {
  selected: OnboardingIdentity | null;
  onSelect(identity: OnboardingIdentity): void;
  onNext(): void;
}

/**
 * The disabled flag is what lets the wizard's beginProfile assume a non-null identity; without it
 * a new draft could be asked for null. Bullets serve as React keys, so they must differ within one
 * choice.
 */
export function IdentityChoiceStep({ selected, onSelect, onNext }: IdentityChoiceStepProps) {
  return (
    <StepPage onNext={onNext} disabled={!selected}>
      <SectionHeading text="Scegli il tuo primo spazio Vesk.">
        Da dove vuoi iniziare?
      </SectionHeading>
      <ChoiceCards
        label="Da dove vuoi iniziare?"
        hideLabel
        value={selected}
        onValueChange={onSelect}
        choices={onboardingIdentityChoices.map(({ id, icon, title, eyebrow, desc, bullets }) => ({
          value: id,
          icon,
          title: (
            <>
              <span className="block text-xs font-semibold text-accent">{eyebrow}</span>
              {title}
            </>
          ),
          text: (
            <>
              {desc}
              <span className="mt-2 flex flex-wrap gap-1">
                {bullets.map((bullet) => (
                  <Chip key={bullet}>{bullet}</Chip>
                ))}
              </span>
            </>
          ),
        }))}
      />
      <Note>
        Scegli il profilo con cui iniziare. Potrai controllare i dati prima di completare la
        creazione.
      </Note>
    </StepPage>
  );
}
