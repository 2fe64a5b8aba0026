/*
 * Binds the radar, pipeline and signal call tables to a client passed in by the caller, giving one
 * adapter for radar with pipeline and another for signals.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { pipelineCalls } from './pipeline/pipelineCommands.records.ts';
import { radarCalls, type RadarRead } from './radar/radar.records.ts';
import { signalCalls } from './signals/signalCommands.records.ts';

export function createCompanyRadarAdapter(client: CallableClient) {
  const operations = createOperations(client, { ...radarCalls, ...pipelineCalls });
  // The later key replaces the spread one with the same function; only its type changes, to
  // RadarRead.
  return Object.freeze({
    ...operations,
    getCompanyRadarData: operations.getCompanyRadarData as RadarRead,
  });
}

export const createOpportunitySignalsAdapter = (client: CallableClient) =>
  createOperations(client, signalCalls);
