import { useEffect, useReducer, useRef } from 'react';
import type { Services } from '#backend/services.records.ts';
import type { AccountRecord } from '#core/auth.ts';
import type { ProfileTarget } from '#core/paths.ts';
import type { ParkRef, ScreenRuntime } from '#core/screenRuntime.ts';
import { useUiResume } from '#core/uiResume.tsx';
import type { UserContextValue } from '#core/userContext.ts';
import { TabPanel, Tabs } from '#ui/Tabs.tsx';
import type { FeedTab } from '../feed/feedQueries.adapter.ts';
import { HomeFeed } from '../feed/HomeFeedList.tsx';
import type { PostCallbacks } from '../services/postNavigation.records.ts';
import { welcome } from './home.records.ts';
import { useHomeCopy } from './useHomeCopy.ts';

export interface HomePageProps
  extends Pick<ScreenRuntime, 'manualRefreshRef' | 'manualRefreshKey' | 'presentationCache'> {
  user: AccountRecord;
  contexts: UserContextValue;
  services: Services;
  postDraftWorkflow: Services['postWorkflow'];
  postCallbacks: PostCallbacks;
  selfIdentities: readonly ProfileTarget[];
  /** Stories and Flash Reels exist here. */
  ephemeralReady: boolean;
  activityAuthority: string;
  routeActive: boolean;
  /** Home is left, but stays on screen while a conversation opens over it. */
  presentationHeld: boolean;
  canParkRef: ParkRef;
  foreground: boolean;
  isInteractive(): boolean;
}

const tabs: readonly { value: FeedTab; label: string }[] = [
  { value: 'community', label: 'Community' },
  { value: 'following', label: 'Collegati' },
];

export default function HomePage(props: HomePageProps) {
  const { user, contexts, routeActive, canParkRef } = props;
  const { activeContext } = contexts;
  const page = useRef<HTMLDivElement>(null);
  const resume = useUiResume({ scope: activeContext, routeKey: '/Home' });
  const [, renderAgain] = useReducer((turn: number) => turn + 1, 0);
  const tab = resume.tab === 'following' ? 'following' : 'community';
  const { greeting, modeLabel } = welcome(contexts);
  const makeCopy = useHomeCopy({ user, contexts, tab });

  useEffect(() => {
    canParkRef.current = () =>
      page.current?.querySelector('[data-ui-navigation-ready=true]') !== null &&
      document.querySelector('[role=dialog], [role=alertdialog], [role=menu]') === null;
    return () => {
      canParkRef.current = null;
    };
  }, [canParkRef]);

  return (
    <div ref={page} className="ql-home-view mx-auto w-full max-w-170 px-3 pt-4 sm:px-5">
      <section aria-label="Benvenuto" className="ql-home-intro">
        <h1 className="truncate text-xl font-bold">{greeting}</h1>
        {modeLabel && (
          <p className="truncate text-2xs font-bold text-muted uppercase">
            Modalità attiva: {modeLabel}
          </p>
        )}
      </section>
      <Tabs
        label="Feed"
        value={tab}
        onValueChange={(next) => routeActive && resume.saveTab(next) && renderAgain()}
        items={tabs}
      >
        <TabPanel value={tab} className="pt-3">
          <HomeFeed
            key={tab}
            user={user}
            activeContext={activeContext}
            feedMode={tab}
            services={props.services}
            postCallbacks={props.postCallbacks}
            activityAuthority={props.activityAuthority}
            presentationCache={props.presentationCache}
            makeCopy={makeCopy}
            insertSources={null}
            manualRefreshRef={props.manualRefreshRef}
            manualRefreshKey={props.manualRefreshKey}
            viewActive={routeActive}
            isInteractive={props.isInteractive}
          />
        </TabPanel>
      </Tabs>
    </div>
  );
}
