import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import { goBackTo } from '#core/routing/navigationHistory.ts';
import { parseSignalLink } from '#core/routing/notificationLinks.ts';
import type { SmartMatchesRuntime } from '#features/network/matches/useSmartMatches.ts';
import type { CompanyRadarRuntime } from '#features/network/radar/radarRuntime.records.ts';
import { lazyView } from '#ui/lazyView.tsx';
import { openApplicationLink } from './applications.tsx';
import { inCompany, type KeptScreen, type PlainScreen } from './entries.ts';
import { renderPracticalTests } from './proofs.tsx';

export const CompanyRadarScreen = lazyView(
  () => import('#features/network/radar/CompanyRadarScreen.tsx'),
);
const SmartMatchesScreen = lazyView(
  () => import('#features/network/matches/SmartMatchesScreen.tsx'),
);
const RadarSignalsDialog = lazyView(
  () => import('#features/network/signals/RadarSignalsDialog.tsx'),
);

export const companyRadar: KeptScreen = {
  name: 'company-radar',
  when: inCompany,
  loading: 'Preparazione Radar…',
  render: (shell, slot) => <CompanyRadarScreen runtime={radarRuntime(shell, slot)} />,
};

export const matches: KeptScreen = {
  name: 'secondary-matchesCanPark',
  loading: 'Preparazione suggerimenti…',
  render: (shell, slot) => <SmartMatchesScreen runtime={matchesRuntime(shell, slot)} />,
};

const linkedSignal = ({ location, scope }: Shell) =>
  parseSignalLink(location.pathname, location.search, scope);

export const signalCenter: PlainScreen = {
  when: linkedSignal,
  loading: 'Preparazione notifiche…',
  render: (shell) => (
    <div data-persistent-page-ready="true" data-ui-navigation-ready="true">
      <RadarSignalsDialog
        {...shell.runtime}
        {...linkedSignal(shell)!}
        service={shell.services.signalsService}
        notificationService={shell.services.notificationService}
        open
        // The next step back must not open the same signal again.
        onOpenChange={() => goBackTo('/Notifiche', shell.navigate)}
      />
    </div>
  ),
};

export const keptRuntime = (shell: Shell, { active, canParkRef }: KeptSlot) => ({
  ...shell.runtime,
  foreground: shell.foreground,
  isInteractive: shell.isInteractive,
  routeActive: active,
  canParkRef,
});

function radarRuntime(shell: Shell, slot: KeptSlot): CompanyRadarRuntime {
  const { radarService, signalsService, pipelineService, notificationService } = shell.services;
  return {
    ...keptRuntime(shell, slot),
    service: radarService,
    savedSearchesService: shell.services.savedSearchesService,
    signalsService,
    pipelineService,
    notificationService,
    onProfile: shell.chat.onProfile,
    practicalTests: ({ id: workerId, full_name: workerName, technical_skills }, source) =>
      renderPracticalTests(shell, {
        ...{ workerId, workerName, source },
        skills: technical_skills.map(({ name }) => name),
        label: 'Proponi o rivedi una prova pratica',
        active: slot.active,
      }),
  };
}

const matchesRuntime = (shell: Shell, slot: KeptSlot): SmartMatchesRuntime => ({
  ...keptRuntime(shell, slot),
  service: shell.services.matchService,
  applicationService: shell.services.applicationsService,
  offerService: shell.services.offerService,
  onOpenApplication: openApplicationLink(shell),
});
