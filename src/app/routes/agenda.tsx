/*
 * Shows the agenda in two forms: as a kept screen of its own and as a preview that other pages
 * embed. Both read from the same agendaService, and the preview leads to the full screen by
 * navigating to its path.
 */
import type { Shell } from '#app/shell/useShell.ts';
import { lazyView, OpeningSuspense } from '#ui/lazyView.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import type { KeptScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';

const AgendaRoute = lazyView(mainPages['/DisponibilitaLavoratore']);
const AgendaPreview = lazyView(() => import('#features/agenda/preview/AgendaPreview.tsx'));

export const agenda: KeptScreen = {
  name: 'secondary-agendaCanPark',
  // Fields after the spread win over those of the shell's runtime. foreground needs both
  // conditions: a parked agenda, or a shell that is not ready yet, gives false.
  render: ({ runtime, services, isReady, location }, { active, canParkRef }) => (
    <AgendaRoute
      runtime={{
        ...runtime,
        service: services.agendaService,
        googleCalendarService: services.googleCalendarService,
        foreground: active && isReady,
        canParkRef,
        agendaSearch: location.search,
        agendaNavigationKey: location.key,
      }}
    />
  ),
};

/** The next commitments, for the owners' own pages. */
export const renderAgendaPreview = (shell: Shell, { active }: { active: boolean }) => (
  <OpeningSuspense fallback={<Loading label="Caricamento Agenda" />}>
    <AgendaPreview
      acting={shell.runtime.acting}
      accountId={shell.accountId}
      scope={shell.scope}
      authGeneration={shell.auth.authGeneration}
      service={shell.services.agendaService}
      active={active}
      onOpen={() => void shell.navigate('/DisponibilitaLavoratore')}
    />
  </OpeningSuspense>
);
