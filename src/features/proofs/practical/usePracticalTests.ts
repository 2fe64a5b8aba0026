import { keptForms } from '#core/data/keptForms.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { useProofWorkflow } from '../workflow/useProofWorkflow.ts';
import type { ProofBinding } from '../workflow/workflow.records.ts';
import {
  type PracticalService,
  practicalTestDescriptor,
  type TestSelection,
} from './testCalls.records.ts';
import type { Proposal, TestChoice } from './testCommands.records.ts';

export type PracticalTestsBinding = ProofBinding<PracticalService> & TestSelection;

/** The workflow of practical tests. A proposal, unlike any other command, can be sent again. */
export function usePracticalTests(binding: PracticalTestsBinding, onConfirmed: () => void) {
  const proofs = useProofWorkflow(binding, practicalTestDescriptor(binding));
  // Without the selection: an answer begun from a notification is still there in the whole list.
  const formKey = `practical-tests ${contextScopeKey(binding.accountId, binding.scope)}`;
  const proposalKey = `${formKey} propose ${binding.workerId}`;
  // Kept as long as the text that it was made of, which could otherwise be proposed twice.
  const pendingKey = `${proposalKey} sent`;
  const pending = useKeptForm<{ proposal: Proposal | null }>(pendingKey, { proposal: null });
  const { proposal } = pending.values;

  async function propose(command: Proposal): Promise<boolean> {
    pending.change({ proposal: command });
    const { end } = await proofs.send(command);
    if (end === 'done') keptForms.close(proposalKey);
    if (end === 'done' || end === 'refused') keptForms.close(pendingKey);
    return end === 'done';
  }

  async function confirmed(sending: Promise<boolean>): Promise<boolean> {
    const isDone = await sending;
    if (isDone) onConfirmed();
    return isDone;
  }

  return {
    ...proofs,
    formKey,
    proposalKey,
    pendingProposal: proposal !== null,
    async mutate(choice: TestChoice): Promise<boolean> {
      if (proposal) return false;
      if (choice.action !== 'propose') return confirmed(proofs.mutate(choice));
      const command = await proofs.build(choice);
      return command?.action === 'propose' && confirmed(propose(command));
    },
    recoverProposal: async () => proposal !== null && confirmed(propose(proposal)),
  };
}

export type PracticalTests = ReturnType<typeof usePracticalTests>;
