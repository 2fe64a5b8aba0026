import { refusedWrite } from '#core/data/refusals.ts';
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import { radarPageSize } from '../radar/radar.records.ts';
import { type NotificationHints, type Viewer, viewerKey } from '../radar/radarRuntime.records.ts';
import { useVerifiedPages } from '../radar/useVerifiedPages.ts';
import type { OpportunityTarget, SignalPage } from './signal.records.ts';
import {
  buildSignalCommand,
  type SignalChoice,
  type SignalCommand,
  type SignalsService,
} from './signalCommands.records.ts';

/** The procedure counts what a company sends, and says so or names a fault before it sends anything. */
const isRefusedSignal = refusedWrite({ also: [422, 429] });

export interface RadarSignalsInput extends Viewer {
  open: boolean;
  service: SignalsService;
  path: RadarPath;
  /** Only the signals to this worker, to whom a company may send another. */
  workerId?: string;
  workerName?: string;
  /** Only this signal. */
  signalId?: string;
  notificationService?: NotificationHints | null;
  /** What a new signal may be linked to. */
  source?: (OpportunityTarget & { title: string }) | null;
}

export function useRadarSignals(input: RadarSignalsInput) {
  const { acting, service, path, workerId, signalId, notificationService } = input;
  const onPath = { ...acting, opportunity_scope: path };
  const filters = { talent_context_id: workerId, signal_id: signalId };
  return useVerifiedPages<SignalPage, SignalChoice, SignalCommand>({
    key: JSON.stringify([viewerKey(input), path, filters]),
    open: input.open,
    read: (cursor, assertCurrent) =>
      service.manageSignals(
        { ...onPath, action: 'list', ...filters, limit: radarPageSize, cursor },
        { assertCurrent },
      ),
    build: (page, choice) => buildSignalCommand(page, onPath.context_type, choice),
    send: (command) => service.manageSignals({ ...onPath, ...command }),
    isRefusal: isRefusedSignal,
    hints: (onHint, watch) =>
      notificationService?.subscribeNotificationEvents(onHint, { ...acting, ...watch }),
  });
}
