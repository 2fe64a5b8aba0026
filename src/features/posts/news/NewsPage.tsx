/*
 * Shows the news list if there is a news service and a scope key for the account, and otherwise a
 * notice that news is unavailable. The check comes first, so the list can rely on a service that
 * is not null.
 */
import { contextScopeKey } from '#core/identity/scope.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { NewsIcon } from '#ui/icons.ts';
import { NewsList, type NewsRuntime } from './NewsList.tsx';

export default function News({ runtime }: { runtime: NewsRuntime }) {
  const { service, accountId, scope, actingKey } = runtime;
  if (!service || !contextScopeKey(accountId, scope)) {
    return (
      <div role="status" data-persistent-page-ready="true" data-ui-navigation-ready="true">
        <Empty isPage icon={NewsIcon} title="Le notizie non sono disponibili per questo accesso." />
      </div>
    );
  }
  return (
    // Another account, session or context starts afresh.
    <NewsList key={actingKey} runtime={runtime} service={service} />
  );
}
