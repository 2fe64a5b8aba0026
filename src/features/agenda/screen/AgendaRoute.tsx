import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { agendaOwner } from '../store/useAgendaStore.ts';
import { type AgendaRuntime, AgendaScreen } from './AgendaScreen.tsx';

export default function AgendaRoute({ runtime }: { runtime: AgendaRuntime }) {
  const owner = agendaOwner(runtime);
  if (!owner) {
    return (
      <Loading
        label="Verifica del profilo per l’agenda…"
        className="mx-auto flex max-w-170 flex-col gap-3 px-3 py-4 sm:px-5"
      >
        <Skeleton className="h-8 w-40" />
        <Skeleton className="h-4 w-64" />
      </Loading>
    );
  }
  return (
    <AgendaScreen key={owner.key} {...runtime} lifetimeKey={owner.key} acting={owner.acting} />
  );
}
