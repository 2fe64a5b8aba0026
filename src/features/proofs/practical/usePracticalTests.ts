import { contextScopeKey } from '#core/identity/scope.ts';
import { useProofWorkflow } from '../workflow/useProofWorkflow.ts';
import type { ProofBinding } from '../workflow/workflow.records.ts';
import {
  type PracticalService,
  practicalTestDescriptor,
  type TestSelection,
} from './testCalls.records.ts';
import type { TestChoice } from './testCommands.records.ts';

export type PracticalTestsBinding = ProofBinding<PracticalService> & TestSelection;

/** The workflow of practical tests, for a dialog that may be closed before a proposal is confirmed. */
export function usePracticalTests(binding: PracticalTestsBinding, onConfirmed: () => void) {
  const proofs = useProofWorkflow(binding, practicalTestDescriptor(binding));
  // Without the selection: an answer begun from a notification is still there in the whole list.
  const formKey = `practical-tests ${contextScopeKey(binding.accountId, binding.scope)}`;
  return {
    ...proofs,
    formKey,
    proposalKey: `${formKey} propose ${binding.workerId}`,
    /** It may have arrived. `refresh` sends this very one again, which makes no second test. */
    pendingProposal: proofs.doubted?.action === 'propose',
    async mutate(choice: TestChoice): Promise<boolean> {
      const isDone = await proofs.mutate(choice);
      if (isDone) onConfirmed();
      return isDone;
    },
  };
}

export type PracticalTests = ReturnType<typeof usePracticalTests>;
