/*
 * Supplies references, endorsements, practical tests and skill evidence, as two plain screens and
 * as pieces for other pages. The pieces pair a lazy component with its service and with the actor
 * from `actorOf`. `visitorProofParts` and `ownerProofParts` gather them into the objects that a
 * worker's public page and own page expect. Both go through `renderEndorsements`, which is told
 * whose endorsements to show.
 */
import { type ReactNode, Suspense } from 'react';
import type { Shell } from '#app/shell/useShell.ts';
import { parsePracticalTestLink } from '#core/routing/notificationLinks.ts';
import { profilePath } from '#core/routing/paths.ts';
import type { PracticalTestsDialogProps } from '#features/proofs/practical/PracticalTestsDialog.tsx';
import type { OwnerParts } from '#features/worker-editor/owner/owner.records.ts';
import type { ProfileParts, ProfileVisit } from '#features/profile/page/runtime.records.ts';
import { lazyOverlay, lazyView } from '#ui/lazyView.tsx';
import type { PlainScreen } from './entries.ts';

const ReferencesPage = lazyView(() => import('#features/proofs/references/ReferencesPage.tsx'));
const PracticalTestsPage = lazyView(
  () => import('#features/proofs/practical/PracticalTestsPage.tsx'),
);
/**
 * The dialog is a named export, mapped to the default that a lazy import needs.
 */
const PracticalTestsDialog = lazyView(async () => ({
  default: (await import('#features/proofs/practical/PracticalTestsDialog.tsx'))
    .PracticalTestsDialog,
}));
/** It stands around the tabs of a worker's page, so that page fetches it with its own code. */
export const PublicEvidenceReader = lazyView(
  () => import('#features/proofs/evidence/PublicEvidenceReader.tsx'),
);
const ProfessionalReferencesPanel = lazyView(
  () => import('#features/proofs/references/ProfessionalReferencesPanel.tsx'),
);
const PublicEndorsementsSection = lazyView(
  () => import('#features/proofs/endorsements/PublicEndorsementsSection.tsx'),
);
const EndorsementsDialog = lazyOverlay(
  () => import('#features/proofs/endorsements/EndorsementsDialog.tsx'),
);
const SkillEvidenceManager = lazyOverlay(
  () => import('#features/proofs/evidence/SkillEvidenceManager.tsx'),
);
const RadarConsentSettings = lazyView(
  () => import('#features/proofs/radar-consent/RadarConsentSettings.tsx'),
);

/**
 * The account and scope on whose behalf a component works. Spreading the result keeps the two
 * together, so none of the components here gets one without the other.
 */
const actorOf = ({ accountId, scope }: Shell) => ({ accountId, scope });

/** The person's own worker profile, also while they act for a company. */
const ownWorkerOf = ({ contexts }: Shell) => contexts.workerProfile?.id;

export const practicalTests: PlainScreen = {
  // Keyed by the query, so a link to another test remounts the page and its initial values are
  // read afresh; without the key a mounted page would keep the state of the first link. If the
  // address is no link to a test, `link` is empty and both initial values are undefined.
  render(shell) {
    const { pathname, search } = shell.location;
    const link = parsePracticalTestLink(pathname, search, shell.scope);
    return (
      <PracticalTestsPage
        key={search}
        {...actorOf(shell)}
        service={shell.services.practicalService}
        ownWorkerId={ownWorkerOf(shell)}
        initialTestId={link?.practicalTestId}
        initialPath={link?.path}
      />
    );
  },
};

export const references: PlainScreen = {
  loading: 'Preparazione referenze…',
  render: (shell) => (
    <ReferencesPage
      {...actorOf(shell)}
      service={shell.services.referenceService}
      active={shell.foreground}
      ownWorkerId={ownWorkerOf(shell)}
      onProfile={(context_id) => {
        // `profilePath` may yield no path, and then nothing happens. Otherwise the profile
        // replaces the current entry, so Back skips the references.
        const path = profilePath({ context_type: 'worker', context_id });
        if (path) void shell.navigate(path, { replace: true });
      }}
      onClose={() => void shell.navigate('/Home')}
    />
  ),
};

/** The button that opens the practical tests, with its sheet. */
export const renderPracticalTests = (
  shell: Shell,
  opener: Omit<PracticalTestsDialogProps, 'accountId' | 'scope' | 'service'>,
): ReactNode => (
  <Suspense>
    <PracticalTestsDialog
      {...actorOf(shell)}
      service={shell.services.practicalService}
      ownWorkerId={ownWorkerOf(shell)}
      {...opener}
    />
  </Suspense>
);

/**
 * Either one side of the person's own endorsements, chosen by `authored`, or those of a visited
 * target. The value is spread into the dialog as it is, so its field names must be the dialog's
 * prop names.
 */
type EndorsementsOf = { authored: boolean } | Pick<ProfileVisit, 'target'>;

/**
 * `open` is fixed, so the dialog cannot be closed through a prop: the caller has to stop rendering
 * it when `onClose` is called.
 */
export const renderEndorsements = (
  shell: Shell,
  of: EndorsementsOf,
  onClose: () => void,
): ReactNode => (
  <Suspense>
    <EndorsementsDialog
      open
      {...actorOf(shell)}
      {...of}
      service={shell.services.endorsementService}
      onClose={onClose}
    />
  </Suspense>
);

/**
 * The drafts belong to the shell, so what is entered here can outlast the panel.
 */
export const renderRadarConsent = (shell: Shell): ReactNode => (
  <RadarConsentSettings
    acting={shell.runtime.acting}
    {...actorOf(shell)}
    authGeneration={shell.auth.authGeneration}
    service={shell.services.radarService}
    drafts={shell.settingsDrafts}
  />
);

/** The proofs on a worker's page, as visitors see them. */
export function visitorProofParts(shell: Shell, workerId: string): ProfileParts {
  const { referenceService, endorsementService, publicEvidenceService } = shell.services;
  // Takes from a visit only the four fields that all three readers share and adds the actor. Other
  // fields, such as the visitor's `interactive`, do not reach them as props.
  const reading = ({ target, previewAsVisitor, refreshKey, active }: ProfileVisit) => ({
    ...actorOf(shell),
    ...{ target, previewAsVisitor, refreshKey, active },
  });
  return {
    // An empty boundary for each section, so one that is still loading leaves a gap of its own and
    // holds up neither its neighbours nor the page.
    references: (visit) => (
      <Suspense>
        <ProfessionalReferencesPanel {...reading(visit)} service={referenceService} />
      </Suspense>
    ),
    endorsements: (visit) => (
      <Suspense>
        <PublicEndorsementsSection {...reading(visit)} service={endorsementService} />
      </Suspense>
    ),
    // This one has no boundary because it wraps the page's own content: an empty fallback here
    // would hide `children` while the code loads. The page fetches the reader together with itself
    // instead.
    evidence: (visit, open, children) => (
      <PublicEvidenceReader {...reading(visit)} open={open} service={publicEvidenceService}>
        {children}
      </PublicEvidenceReader>
    ),
    // Nobody vouches for themselves, not even through their company.
    ...(workerId !== ownWorkerOf(shell) && {
      // For one's own worker both keys are absent, not merely disabled: with an own id of `w1`, a
      // page for `w1` gets neither, and a page for `w2` gets both. Someone without a worker
      // profile has no own id, so every page offers both.
      endorsementsDialog: ({ target }, onClose) => renderEndorsements(shell, { target }, onClose),
      // `canOpen` follows the visit's `interactive`, so the button can be shown while the page
      // does not accept input.
      practicalTest: ({ target, name, active, interactive }, label, skills) =>
        renderPracticalTests(shell, {
          workerId: target.context_id,
          workerName: name,
          canOpen: interactive,
          label,
          skills,
          active,
        }),
    }),
  };
}

/** The proofs on a worker's own page. */
export const ownerProofParts = (shell: Shell): OwnerParts => ({
  // Any kind other than `authored` gives `authored: false`, so an unknown kind shows the other
  // side and does not fail.
  endorsements: ({ onClose }, kind) =>
    renderEndorsements(shell, { authored: kind === 'authored' }, onClose),
  // As with the endorsements, `open` is fixed and the page ends the sheet by no longer rendering
  // it. `active` is passed on separately, so the sheet can stay mounted while its page is not the
  // active one.
  evidence: ({ active, onClose }) => (
    <Suspense>
      <SkillEvidenceManager
        open
        {...actorOf(shell)}
        {...{ active, onClose }}
        ownedWorkerId={shell.ownedWorkerId}
        service={shell.services.workerEvidenceService}
      />
    </Suspense>
  ),
});
