/*
 * Holds back the agenda screen behind a placeholder until the runtime yields a key.
 */
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { agendaKeyOf } from '../store/useAgendaStore.ts';
import { type AgendaRuntime, AgendaScreen } from './AgendaScreen.tsx';

export default function AgendaRoute({ runtime }: { runtime: AgendaRuntime }) {
  const key = agendaKeyOf(runtime);
  if (!key) {
    return (
      <Page isReady={false}>
        <Loading label="Verifica del profilo per l’agenda…" className="flex flex-col gap-3">
          <Skeleton className="h-8 w-40" />
          <Skeleton className="h-4 w-64" />
        </Loading>
      </Page>
    );
  }
  // As React key it discards the screen's state whenever it changes; as `lifetimeKey` it is handed
  // on to the Calendar panel.
  return <AgendaScreen key={key} {...runtime} lifetimeKey={key} />;
}
