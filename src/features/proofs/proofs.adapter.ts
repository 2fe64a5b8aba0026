/*
 * Binds a given client to the call tables for references, for evidence and for practical tests,
 * with one factory for each group.
 */
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { endorsementCalls } from './endorsements/endorsementCommands.records.ts';
import { evidenceCalls } from './evidence/evidenceCommands.records.ts';
import { publicEvidenceCalls } from './evidence/publicEvidence.records.ts';
import { referenceCalls } from './references/referenceCommands.records.ts';
import { practicalTestCalls } from './practical/testCalls.records.ts';

export const createReferenceAdapter = (client: CallableClient) =>
  createOperations(client, referenceCalls);

/**
 * Three tables are merged into one set of operations. Their call names must differ, because on a
 * clash the later spread replaces the earlier entry.
 */
export const createEvidenceAdapter = (client: CallableClient) =>
  createOperations(client, { ...endorsementCalls, ...evidenceCalls, ...publicEvidenceCalls });

export const createPracticalTestAdapter = (client: CallableClient) =>
  createOperations(client, practicalTestCalls);
