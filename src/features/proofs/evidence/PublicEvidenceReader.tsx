/*
 * Runs the proof workflow for public skill evidence and hands its state to a render function, so
 * that the caller decides how the evidence looks.
 */
import type { ReactNode } from 'react';
import type { PublicEvidence } from '#features/profile/page/runtime.records.ts';
import { useProofWorkflow } from '../workflow/useProofWorkflow.ts';
import type { ProofBinding } from '../workflow/workflow.records.ts';
import {
  type PublicEvidenceService,
  publicSkillEvidenceDescriptor,
} from './publicEvidence.records.ts';

interface PublicEvidenceReaderProps extends ProofBinding<PublicEvidenceService> {
  children(evidence: PublicEvidence): ReactNode;
}

/** Reads what backs a worker's skills, for the profile to show beside each of them. */
export default function PublicEvidenceReader({ children, ...runtime }: PublicEvidenceReaderProps) {
  const proofs = useProofWorkflow(runtime, publicSkillEvidenceDescriptor);
  const { data, phase, refreshing: isReading, refresh: retry } = proofs;
  // Success means that data is there, whatever the phase. Data and an error can therefore be
  // reported together, if the workflow keeps its data when a later read fails.
  return children({ data, isSuccess: data !== null, isError: phase === 'error', isReading, retry });
}
