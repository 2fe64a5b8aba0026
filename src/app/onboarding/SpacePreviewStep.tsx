/*
 * Shows the new space as it is about to look, followed by a small carousel of product features.
 * The summary is derived from the draft and the account at each render and changes nothing. The
 * carousel keeps its own slide index, which is independent of the draft and of the step commands.
 * Both sit inside StepPage, so every button that is not meant to advance must avoid submitting its
 * form.
 */
import { useState } from 'react';
import type { AccountRecord } from '#core/identity/auth.ts';
import { Avatar } from '#ui/marks/Avatar.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { cx } from '#ui/cx.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { NextIcon, PreviousIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { FeaturePreview } from './FeaturePreview.tsx';
import { onboardingFeatureTour } from './featureTour.ts';
import { onboardingIdentityChoices } from './onboardingChoices.ts';
import { accountImageOf, identityOf, type ProfileDraft } from './onboardingDraft.ts';
import { StepPage } from './StepPage.tsx';

interface SpacePreviewStepProps {
  draft: ProfileDraft;
  user: AccountRecord;
  onBack(): void;
  onNext(): void;
}

export function SpacePreviewStep({ draft, user, onBack, onNext }: SpacePreviewStepProps) {
  return (
    <StepPage onBack={onBack} onNext={onNext}>
      <SpaceSummary draft={draft} user={user} />
      <FeatureTour />
    </StepPage>
  );
}

/**
 * The identity is derived from the draft by identityOf, not taken from the wizard's selection, so
 * the preview follows the data that will be handed on for creation.
 */
function SpaceSummary({ draft, user }: Pick<SpacePreviewStepProps, 'draft' | 'user'>) {
  const { name, alias, city } = draft;
  const identity = identityOf(draft);
  const isCompany = identity === 'company';
  // Each identity that identityOf can return needs an entry in onboardingIdentityChoices; a
  // missing one makes this destructuring throw.
  const { title } = onboardingIdentityChoices.find(({ id }) => id === identity)!;
  // A company gets a fixed label, other identities one made from their card title: a title "Pro"
  // would read "Profilo pro". It is then joined with the alias and the city by middle dots.
  const kind = isCompany ? 'Spazio azienda' : `Profilo ${title.toLowerCase()}`;
  return (
    <Card className="flex items-center gap-3">
      <Avatar name={name} image={isCompany ? null : accountImageOf(user)} size={54} />
      <div className="min-w-0 grow">
        <p className="truncate text-base font-semibold">{name}</p>
        <p className="text-pretty text-muted">{[kind, `@${alias}`, city].join(' · ')}</p>
      </div>
      <div className="hidden sm:block">
        <StatusPill tone="sky">Anteprima</StatusPill>
      </div>
    </Card>
  );
}

/**
 * The index is local state, so leaving this step and coming back starts again from the first
 * slide. The text block is a polite live region, which lets screen readers announce a slide when
 * it changes.
 */
function FeatureTour() {
  const [at, setAt] = useState(0);
  // The index stays within the list because both arrows wrap and the dots pass their own index.
  // With 5 slides, next from 4 gives (4 + 1) % 5 = 0, and previous from 0 gives (0 + 5 - 1) % 5 =
  // 4. Without the added count, -1 % 5 would stay -1 in JavaScript and find no slide. The icon is
  // renamed because JSX treats a lowercase tag as an HTML element.
  const { id, icon: Icon, eyebrow, title, desc, pills } = onboardingFeatureTour[at]!;
  const count = onboardingFeatureTour.length;
  return (
    <Card as="section" aria-label="Cosa trovi in Vesk" className="flex flex-col gap-3">
      <div aria-live="polite" className="flex items-start gap-3">
        <Icon className="mt-1 shrink-0 text-accent" />
        <div>
          <p className="text-xs font-semibold text-accent">{eyebrow}</p>
          <h3 className="text-base font-semibold">{title}</h3>
          <p className="min-h-10 text-pretty text-muted">{desc}</p>
        </div>
      </div>
      <FeaturePreview feature={id} />
      <div className="flex flex-wrap gap-1.5">
        {pills.map((pill) => (
          <Chip key={pill}>{pill}</Chip>
        ))}
      </div>
      <div className="flex items-center justify-between">
        <IconButton
          icon={PreviousIcon}
          label="Slide precedente"
          onClick={() => setAt((at + count - 1) % count)}
        />
        <div className="flex">
          {onboardingFeatureTour.map((slide, index) => (
            <button
              key={slide.id}
              type="button"
              aria-label={`Vai alla slide ${index + 1}`}
              aria-current={index === at}
              className="flex h-11 items-center px-1.5"
              onClick={() => setAt(index)}
            >
              <span
                className={cx(
                  'block h-2 rounded-full transition-[width]',
                  index === at ? 'w-6 bg-accent' : 'w-2 bg-line',
                )}
              />
            </button>
          ))}
        </div>
        <IconButton
          icon={NextIcon}
          label="Slide successiva"
          onClick={() => setAt((at + 1) % count)}
        />
      </div>
      <p className="text-2xs text-muted">
        Illustrazioni delle funzionalità, non dati del tuo account.
      </p>
    </Card>
  );
}
