import type { ReactNode } from 'react';
import type { Operations } from '#backend/call.records.ts';
import type { HintOptions, RealtimeHintEvent } from '#backend/hintChannels.records.ts';
import type { Hints } from '#core/data/hintSubscription.ts';
import { type ActiveContext, contextScopeKey } from '#core/identity/scope.ts';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import type { SavedSearchesService } from '#features/jobs/saved-searches/savedSearch.records.ts';
import type { radarConsentCalls } from '../consent/radarConsent.records.ts';
import type { PipelineService } from '../pipeline/pipelineCommands.records.ts';
import type { SignalsService } from '../signals/signalCommands.records.ts';
import type { RadarRead } from './radar.records.ts';
import type { RadarFocus, RadarWorker } from './radarWorker.records.ts';

export interface Viewer {
  accountId: string;
  scope: ActiveContext;
}

/** The members of a command that say who acts; null while no context is ready. */
export const actingOf = ({ accountId, scope }: Viewer) =>
  contextScopeKey(accountId, scope) === null
    ? null
    : {
        context_type: scope.context_type!,
        context_id: scope.context_id!,
        expected_account_id: accountId,
      };
export type Acting = NonNullable<ReturnType<typeof actingOf>>;

/** Another person, context or right starts afresh. */
export const viewerKey = ({ accountId, scope }: Viewer, authGeneration = 0) =>
  JSON.stringify([contextScopeKey(accountId, scope), authGeneration, scope.authority_version]);

export interface NotificationHints {
  subscribeNotificationEvents(
    onHint: (event: RealtimeHintEvent) => void,
    options: HintOptions,
  ): ReturnType<Hints>;
}

export interface CompanyRadarRuntime extends Viewer {
  authGeneration: number;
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
  signalsService?: SignalsService | null;
  pipelineService?: PipelineService | null;
  savedSearchesService?: SavedSearchesService | null;
  /** The opener of practical tests in a talent's sheet. */
  practicalTests?(worker: RadarWorker, source: RadarFocus | null): ReactNode;
  onProfile?(path: string): void;
}
