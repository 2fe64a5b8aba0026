/*
 * Sets out what a host screen must supply for the Radar to run: who is viewing, the services to
 * call and the optional hooks. Components read it as one `runtime` object and leave out what it
 * lacks. `viewerKey` reduces the viewer to a string, so that a change of account, scope or auth
 * generation can be noticed by plain comparison.
 */
import type { ReactNode } from 'react';
import type { Operations } from '#backend/call.records.ts';
import type { HintOptions, RealtimeHintEvent } from '#backend/hintChannels.records.ts';
import type { Hints } from '#core/data/hintSubscription.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { SavedSearchesService } from '#features/jobs/saved-searches/savedSearch.records.ts';
import type { radarConsentCalls } from '../consent/radarConsent.records.ts';
import type { PipelineService } from '../pipeline/pipelineCommands.records.ts';
import type { SignalsService } from '../signals/signalCommands.records.ts';
import type { RadarRead } from './radar.records.ts';
import type { RadarFocus, RadarWorker } from './radarWorker.records.ts';

export type Viewer = Pick<ScreenRuntime, 'acting' | 'accountId' | 'scope'>;

/** Another person or context starts afresh. */
export const viewerKey = ({ accountId, scope }: Omit<Viewer, 'acting'>, authGeneration = 0) =>
  JSON.stringify([contextScopeKey(accountId, scope), authGeneration]);

export interface NotificationHints {
  subscribeNotificationEvents(
    onHint: (event: RealtimeHintEvent) => void,
    options: HintOptions,
  ): ReturnType<Hints>;
}

export interface CompanyRadarRuntime extends Viewer {
  authGeneration: number;
  /**
   * `getCompanyRadarData` is typed by `RadarRead`, so a caller gets the reply type that belongs to
   * its command instead of a union of three.
   */
  service: Operations<typeof radarConsentCalls> & { getCompanyRadarData: RadarRead };
  routeActive?: boolean;
  foreground?: boolean;
  isInteractive?(): boolean;
  canParkRef?: ParkRef;
  notificationService?: NotificationHints | null;
  /** Talents and comparisons, kept current by hints, with nothing that changes anything. */
  comparisonOnly?: boolean;
  /** In place of the header. */
  intro?: ReactNode;
  /**
   * Null and absent are both allowed for these services; `TalentActions` passes them to its
   * buttons as they are.
   */
  signalsService?: SignalsService | null;
  pipelineService?: PipelineService | null;
  savedSearchesService?: SavedSearchesService | null;
  /** The opener of practical tests in a talent's sheet. */
  practicalTests?(worker: RadarWorker, source: RadarFocus | null): ReactNode;
  /**
   * Without it the talent's sheet offers no profile button, and the sheet closes before it is
   * called.
   */
  onProfile?(path: string): void;
}
