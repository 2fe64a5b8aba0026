/*
 * Runs the onboarding flow and owns its state, while the step components only display it and
 * report changes. One draft record holds the current step, the identity, the profile data and the
 * final intent; every change to it is written to storage under a key for the account. Moving
 * between steps goes through go, and the last step hands the draft to useOnboardingCompletion,
 * whose onDone leads out to the home page.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { type AccountRecord, type ContextService, useAuth } from '#core/identity/auth.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { settingsPath } from '#core/routing/paths.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { SignOutIcon } from '#ui/icons.ts';
import { onboardingDraftKey } from './draftKey.ts';
import { FinalIntentStep } from './FinalIntentStep.tsx';
import { IdentityChoiceStep } from './IdentityChoiceStep.tsx';
import { useOnboardingCompletion } from './onboardingCompletion.ts';
import {
  identityOf,
  newProfileDraft,
  onboardingSteps,
  type OnboardingDraftRecord,
  type OnboardingStep,
  readOnboardingDraft,
  writeOnboardingDraft,
} from './onboardingDraft.ts';
import { OnboardingLoadingScreen } from './OnboardingLoadingScreen.tsx';
import { ProfileDraftStep } from './ProfileDraftStep.tsx';
import { SpacePreviewStep } from './SpacePreviewStep.tsx';

/**
 * The Record type forces an entry for each step, so adding a step without a heading fails to
 * compile. The company variant of the profile title is not here but chosen at render time.
 */
const headings: Record<OnboardingStep, { title: ReactNode; subtitle: string }> = {
  identity: {
    title: (
      <>
        Benvenuto su <span className="text-accent">Vesk</span>
      </>
    ),
    subtitle: 'Crea il tuo primo spazio professionale.',
  },
  profile: { title: 'Configurazione profilo', subtitle: 'Completa i dati essenziali.' },
  preview: { title: 'Anteprima spazio', subtitle: 'Controlla come apparirà il tuo spazio.' },
  finish: { title: 'Ultimi dettagli', subtitle: 'Scegli cosa vedere per primo.' },
};

interface OnboardingWizardProps {
  runtime: {
    contextService: ContextService;
    /** Asks the backend whether the alias is free. */
    checkAlias(alias: string): Promise<unknown>;
  };
  user: AccountRecord;
}

/** Four steps from nothing to a first worker profile or company; a reload goes on where it was. */
export function OnboardingWizard({ runtime, user }: OnboardingWizardProps) {
  const { logout } = useAuth();
  const { refresh } = useUserContext();
  const navigate = useNavigate();
  const key = onboardingDraftKey(user.id);
  // The function form reads storage once, on mount. Later changes of key would not reload the
  // draft, so a new account needs a new mount, which OnboardingRoute brings about through its
  // React key.
  const [draft, setDraft] = useState(() => readOnboardingDraft(key));
  const { step, selectedIdentity, profileDraft, selectedFinalIntent } = draft;
  // Kept apart from the draft, so it is not stored, and setting it does not trigger another write
  // of the draft.
  const [isCreated, setIsCreated] = useState(false);
  // Merges into the latest state rather than the rendered one, so two calls before a render both
  // count. The merge is shallow: passing a profileDraft replaces it whole, which is why the
  // profile step spreads its typed fields into the last profileDraft by itself.
  const change = (next: Partial<OnboardingDraftRecord>) =>
    setDraft((last) => ({ ...last, ...next }));

  const { busy, error, clearError, complete } = useOnboardingCompletion({
    accountId: user.id,
    contextService: runtime.contextService,
    // The flag goes first, so that the loading screen takes the place of the form while navigation
    // and the context refresh run; neither is awaited. Replacing the history entry keeps the
    // browser's back button from returning to the finished wizard.
    onDone() {
      setIsCreated(true);
      void navigate('/', { replace: true });
      void refresh();
    },
  });
  // Also runs after the first render, so a fresh draft is stored before anything is typed. If key
  // could change within one mount, this would save one account's draft under another account's
  // key.
  useEffect(() => writeOnboardingDraft(key, draft), [key, draft]);
  // Whoever comes back from another page had scrolled that one.
  useEffect(() => {
    window.scrollTo(0, 0);
  }, []);

  // Counted from zero: the header shows position + 1, and the bars up to and including position
  // are filled. At index 1 it reads 2 and two bars are coloured.
  const position = onboardingSteps.indexOf(step);
  // Extra changes and the new step go into a single update, so no render sees one without the
  // other. Nothing checks the bounds: the first step must offer no way back and the last no way
  // forward, or the lookup gives undefined. The error is cleared so that a failed attempt does not
  // show again on returning to the last step.
  function go(direction: 1 | -1, next: Partial<OnboardingDraftRecord> = {}) {
    clearError();
    change({ ...next, step: onboardingSteps[position + direction]! });
    window.scrollTo(0, 0);
  }
  const back = () => go(-1);

  // Going back and choosing the same identity keeps what was typed; another identity replaces the
  // profile with a new draft and drops it. The final intent is reset in both cases. Setting
  // profileDraft together with the step is what the later steps rely on when they assert it
  // non-null.
  function beginProfile() {
    const isSame = profileDraft !== null && identityOf(profileDraft) === selectedIdentity;
    go(1, {
      profileDraft: isSame ? profileDraft : newProfileDraft(selectedIdentity!, user),
      selectedFinalIntent: null,
    });
  }

  // Must stay below the hooks, since React needs them called in the same order at every render.
  if (isCreated) return <OnboardingLoadingScreen />;
  const { title, subtitle } = headings[step];
  const isCompanyProfile = step === 'profile' && profileDraft?.type === 'company';
  return (
    <main className="min-h-dvh bg-welcome">
      <div className="mx-auto flex min-h-dvh max-w-lg flex-col gap-5 px-4 pt-[max(1rem,var(--quillorant-safe-top))] pb-(--quillorant-keyboard-height)">
        <header className="flex items-center gap-3">
          <span className="font-semibold tabular-nums">
            {position + 1}/{onboardingSteps.length}
          </span>
          <div aria-hidden className="flex grow gap-1.5">
            {onboardingSteps.map((one, index) => (
              <span
                key={one}
                className={cx(
                  'h-1.5 grow rounded-full transition-colors duration-300',
                  index <= position ? 'bg-accent' : 'bg-line',
                )}
              />
            ))}
          </div>
          <Button
            variant="plain"
            size="sm"
            className="-mr-3"
            icon={SignOutIcon}
            disabled={busy}
            onClick={() => void logout()}
          >
            Esci dall’account
          </Button>
        </header>
        <div>
          <h1 className={cx('font-bold', step === 'identity' ? 'text-2xl' : 'text-xl')}>
            {isCompanyProfile ? 'Configurazione azienda' : title}
          </h1>
          <p className={cx('text-muted', step === 'identity' && 'text-base')}>{subtitle}</p>
        </div>
        {step === 'identity' && (
          <IdentityChoiceStep
            selected={selectedIdentity}
            onSelect={(identity) => change({ selectedIdentity: identity })}
            onNext={beginProfile}
          />
        )}
        {step === 'profile' && (
          <ProfileDraftStep
            draft={profileDraft!}
            user={user}
            checkAlias={runtime.checkAlias}
            onChange={(typed) =>
              setDraft((last) => ({ ...last, profileDraft: { ...last.profileDraft!, ...typed } }))
            }
            onBack={back}
            onNext={() => go(1)}
          />
        )}
        {step === 'preview' && (
          <SpacePreviewStep draft={profileDraft!} user={user} onBack={back} onNext={() => go(1)} />
        )}
        {step === 'finish' && (
          <FinalIntentStep
            selected={selectedFinalIntent}
            busy={busy}
            error={error}
            onSelect={(intent) => change({ selectedFinalIntent: intent })}
            onBack={back}
            onFinish={() => void complete(profileDraft!, selectedFinalIntent)}
          />
        )}
        <nav
          aria-label="Il tuo account"
          className="flex flex-wrap justify-center gap-x-2 pb-(--quillorant-safe-bottom)"
        >
          <Button variant="plain" size="sm" disabled={busy} to={settingsPath('company')}>
            Le mie aziende
          </Button>
          <Button variant="plain" size="sm" disabled={busy} to={settingsPath('data', 'erasure')}>
            Elimina account
          </Button>
          {user.role === 'admin' && (
            <Button variant="plain" size="sm" disabled={busy} to="/AdminDashboard">
              Amministrazione
            </Button>
          )}
        </nav>
      </div>
    </main>
  );
}
