/*
 * Builds the Network page from two tabs, connections and Radar, over one store that useNetworkPage
 * provides. The outer component makes sure there is an owner and gives the view its key; the inner
 * one holds the tab and the typed text. Text reaches the store after a pause, and the answer
 * returns as the list snapshot that the header, the views and the list read. In the profile
 * presentation only the content of the tab is drawn.
 */
import { useEffect, useRef, useState } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { PeopleIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { RadarSection } from '../follows/RadarSection.tsx';
import { ConnectionList } from './ConnectionList.tsx';
import { FindConnections } from './FindConnections.tsx';
import { NetworkHeader } from './NetworkHeader.tsx';
import type { NetworkSummary } from './networkList.records.ts';
import type { NetworkPageProps, NetworkTab } from './networkPage.records.ts';
import { RelationViews } from './RelationViews.tsx';
import { useNetworkPage } from './useNetworkPage.ts';

/**
 * Counted from the last keystroke, so a quickly typed word costs one query instead of one per
 * letter.
 */
const typingPauseMs = 300;

export default function NetworkPage(props: NetworkPageProps) {
  const { accountId, authGeneration, scope, resourceKey, initialTab, initialView } = props;
  const owner = contextScopeKey(accountId, scope);
  if (!owner) {
    return (
      <div role="status" data-persistent-page-ready="true" data-ui-navigation-ready="true">
        <Empty icon={PeopleIcon} title="Il profilo attivo non è ancora pronto." />
      </div>
    );
  }
  // A change in any part of this key mounts a new view, so the tab and text of one owner do not
  // carry over to another. It also lets a new initialTab take effect, since useState reads it only
  // on mount.
  return (
    <NetworkPageView
      key={JSON.stringify([owner, authGeneration, resourceKey, initialTab, initialView])}
      {...props}
    />
  );
}

function NetworkPageView(props: NetworkPageProps) {
  const { acting, initialTab = 'connections' } = props;
  const page = useNetworkPage(props);
  const { list, store, isLocked } = page;
  const [tab, setTab] = useState(initialTab);
  const [text, setText] = useState('');
  const radarParkRef: ParkRef = useRef(null);

  // The figures are the same for every view and search, so they stay when another one is read or fails.
  const isForbidden = list.mutation_status === 'forbidden';
  // A snapshot without a summary falls back to the last one known, while 'forbidden' drops the
  // kept figures at once.
  const summary = useForParts<NetworkSummary | null>([list.summary, isForbidden], (last = null) =>
    isForbidden ? null : (list.summary ?? last),
  );

  // Each keystroke clears the timer before it. While locked nothing is scheduled; since isLocked
  // is a dependency, unlocking starts the timer again and text typed meanwhile is still searched.
  useEffect(() => {
    if (isLocked) return;
    // The view is read when the timer fires, so one chosen during the pause is not undone.
    const search = () => store.setQuery({ view: store.getSnapshot().view, search: text });
    const timer = setTimeout(search, typingPauseMs);
    return () => clearTimeout(timer);
  }, [store, text, isLocked]);

  // The page may be parked only at rest. On the Radar tab its section must agree too, and until it
  // has filled the ref the answer is no.
  useParkable(
    props.canParkRef,
    () =>
      list.status === 'ready' &&
      !list.loadingMore &&
      !isLocked &&
      (tab === 'connections' || radarParkRef.current?.() === true),
  );

  // Empties the search in the store at once, without the pause, so text meant for one tab does not
  // filter the other.
  function switchTab(next: NetworkTab): void {
    setTab(next);
    setText('');
    store.setQuery({ view: list.view, search: '' });
  }

  const compact = props.presentation === 'profile';
  const content =
    tab === 'radar' ? (
      <RadarSection
        runtime={props}
        acting={acting}
        page={page}
        compact={compact}
        canParkRef={radarParkRef}
      />
    ) : (
      <ConnectionList page={page} compact={compact} />
    );
  if (compact) return <section>{content}</section>;

  // An error counts as ready too, or a page whose first read fails would wait for a summary that
  // does not come.
  const isReady = summary !== null || list.status === 'error';
  const searchLabel = tab === 'radar' ? 'Cerca nel Radar' : 'Cerca nella tua rete';
  return (
    <Page isReady={isReady}>
      <NetworkHeader contextType={acting.context_type} insights={summary?.insights ?? null} />
      <Segmented
        label="Sezioni Network"
        value={tab}
        onValueChange={switchTab}
        disabled={isLocked}
        items={[
          { value: 'connections', label: 'Collegamenti' },
          { value: 'radar', label: 'Radar' },
        ]}
      />
      <SearchField
        label={searchLabel}
        placeholder={searchLabel}
        maxLength={80}
        countOf={characterCount}
        value={text}
        onValueChange={setText}
      />
      {tab === 'connections' && (
        <>
          <FindConnections
            list={list}
            hasNobody={summary?.counts?.accepted === 0}
            runtime={props}
            network={store}
            canAct={page.canManage && !isLocked && list.status === 'ready'}
          />
          <RelationViews
            view={list.view}
            counts={summary?.counts ?? null}
            disabled={isLocked}
            onView={(view) => store.setQuery({ view, search: text })}
          />
        </>
      )}
      {content}
    </Page>
  );
}
