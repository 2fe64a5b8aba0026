import { contextScopeKey } from '#core/identity/scope.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { NewsIcon } from '#ui/icons.ts';
import { NewsList, type NewsRuntime } from './NewsList.tsx';

export default function News({ runtime }: { runtime: NewsRuntime }) {
  const { service, accountId, scope, authGeneration, actingKey } = runtime;
  const owner = contextScopeKey(accountId, scope);
  if (!service || !owner) {
    return (
      <div role="status" data-persistent-page-ready="true" data-ui-navigation-ready="true">
        <Empty isPage icon={NewsIcon} title="Le notizie non sono disponibili per questo accesso." />
      </div>
    );
  }
  return (
    <NewsList
      // Another account, session or context starts afresh.
      key={`${owner} ${authGeneration} ${actingKey}`}
      runtime={runtime}
      service={service}
    />
  );
}
