/*
 * Ties one request draft to the active worker profile and the company on view, and decides which
 * kinds of request may be opened here. The draft's state goes out together with its actions, and
 * once more as `interest`, the form in which the project and need cards take it. When the page
 * goes, the draft is asked to offer its text for copying.
 */
import { useController } from '#core/hooks/useController.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import type { PublicCompany } from '../page/projection.records.ts';
import type { CompanyProfileRuntime } from '../page/runtime.records.ts';
import type { InterestRuntime } from '../sections/items.records.ts';
import type { InboundRequestType } from './request.records.ts';
import {
  createInboundRequestDraft,
  type RequestDraftController,
  type RequestDraftState,
} from './requestDraft.controller.ts';

interface DraftOptions extends Pick<CompanyProfileRuntime, 'accountId' | 'scope'> {
  companyId: string;
  /** Null while the page shows nothing to write to. That disables the draft, and keeps it. */
  company: PublicCompany | null;
  /** It pauses, has closed, or shows itself to the worker no more. */
  isGone: boolean;
  service: CompanyProfileRuntime['inboundService'];
}

export function useInboundRequestDraft(options: DraftOptions) {
  const { accountId, scope, companyId, company, isGone, service } = options;
  const binding = contextScopeKey(accountId, scope);
  // The sender is fixed when the controller is made, so the key has to cover both the account
  // scope and the company. Without either, a message could go out under the previous one.
  const [state, draft] = useController<RequestDraftState, RequestDraftController>(
    () =>
      createInboundRequestDraft(
        { companyId, workerProfileId: scope.context_id!, expected_account_id: accountId! },
        (command) => service!.manageInboundRequests(command),
      ),
    JSON.stringify([binding, companyId]),
  );
  // The inner test leaves the change back to a visible page without effect.
  useOnChange(isGone, () => isGone && draft.leaveText());
  const allowed = Boolean(binding && scope.context_type === 'worker' && company && service);

  function open(type: InboundRequestType, target?: { id: string; company_id: string }): void {
    // A flag that is missing refuses, and so does a missing target, since undefined never equals
    // `companyId`.
    const isOffered = {
      profile_contact: true,
      spontaneous_application: company?.accepts_spontaneous_applications,
      collaboration: company?.accepts_collaboration_proposals,
      need_interest: target?.company_id === companyId,
      project_interest: target?.company_id === companyId,
    };
    if (allowed && isOffered[type]) draft.open(type, target);
  }

  const { phase, requestType, targetId, submitting } = state;
  // The `error` phase also counts as pending, so the cards stay disabled until the draft is
  // closed. A sent need `n1` gives the key `need_interest:n1`, which lasts only while the phase is
  // `sent`.
  const interest: InterestRuntime = {
    canSendInterest: allowed,
    pending: submitting || ['uncertain', 'retry', 'error'].includes(phase),
    sentKeys: new Set(phase === 'sent' && targetId ? [`${requestType}:${targetId}`] : []),
    onInterest: ({ type, target }) => open(type, target),
  };
  // These are closures that use no `this`, so they still work when taken off the controller.
  const { close, setMessage, submit, verify } = draft;
  return { ...state, allowed, interest, open, close, setMessage, submit, verify };
}

export type InboundRequestDraft = ReturnType<typeof useInboundRequestDraft>;
