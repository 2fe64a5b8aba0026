/*
 * Sends the command that creates an account's first space and publishes its progress as a snapshot
 * of busy and error. A failed or unreadable reply is not believed at once: the account's contexts
 * are read, and if a space is there the flow goes on as after a success. Otherwise the first
 * failure is turned into an Italian sentence. The hook ties one such controller to the account id.
 */
import { readContexts } from '#app/contexts/contexts.records.ts';
import type { ContextService } from '#core/identity/auth.ts';
import { codeError } from '#core/data/errors.ts';
import { having, oneOf, text } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { asLine } from '#core/data/visible.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useController } from '#core/hooks/useController.ts';
import type { ProfileDraft } from './onboardingDraft.ts';

const needsReview = 'Il profilo richiede una verifica. Riprova o contatta l’assistenza.';
/**
 * Keys are the reasons a refusal may carry. A reason without an entry here gets the general
 * sentence.
 */
const messages: Record<string, string> = {
  alias_taken: 'Alias già in uso. Torna indietro e scegli un alias diverso.',
  access_inactive: needsReview,
  existing_identity: needsReview,
  context_access_conflict: needsReview,
  context_recovery_required: needsReview,
  context_not_found: needsReview,
};

function onboardingErrorMessage(failure: unknown): string {
  const error = isRecord(failure) ? failure : {};
  const { data } = isRecord(error.response) ? error.response : {};
  // The reason may sit in the response body, in the error's data or on the error itself. They are
  // searched in that order, and the code counts only when none has a reason.
  const holders = [data, error.data, error].filter(isRecord);
  const reason = [...holders.map((holder) => holder.reason), error.code].find(Boolean);
  return messages[String(reason)] ?? 'Non è stato possibile completare il profilo. Riprova.';
}

interface CompletionOptions {
  accountId: string;
  contextService: ContextService;
  /** The space exists and the application can be entered. */
  onDone(): void;
}

/** Creates the first space, once; disposed of with the screen, it says and does nothing more. */
export function createOnboardingCompletion(options: CompletionOptions) {
  // These are taken once, so a controller keeps the service and the onDone it was created with.
  const { accountId, contextService, onDone } = options;
  const state = createSnapshot({ busy: false, error: '' });
  let disposed = false;

  async function create(profile: ProfileDraft, intent: string | null) {
    const { type, professional_mode, name, city, alias } = profile;
    // With no intent a worker sends 'home' and a company 'company_home'; 'lavoro' from a company
    // becomes 'company_lavoro'.
    const initialIntent = intent ?? 'home';
    const reply = await contextService.createInitialProfile({
      type,
      name: asLine(name).trim(),
      city: asLine(city).trim(),
      alias,
      imageUrl: null,
      initialIntent: type === 'company' ? `company_${initialIntent}` : initialIntent,
      professional_mode,
      expected_account_id: accountId,
    });
    const data = unwrapDataOrEmpty(reply);
    // The type in the reply must be the one that was asked for. An ok reply about a 'company' for
    // a 'worker' draft is thrown as an error, and so goes through the same look at the contexts as
    // a lost reply.
    const created = having({ ok: oneOf(true), context_type: oneOf(type), context_id: text(1) });
    if (!created(data)) throw codeError('INVALID_ONBOARDING_RESPONSE', { data });
  }

  /** A reply can get lost after the space was made: only the contexts tell. */
  async function hasSpace() {
    const reply = await contextService.bootstrap({ expected_account_id: accountId });
    const { workerProfile, companies } = readContexts(reply, accountId);
    return workerProfile !== null || companies.length > 0;
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    clearError: () => state.patch({ error: '' }),
    async complete(profile: ProfileDraft, intent: string | null): Promise<void> {
      // There is no await between this test and the publish below, so two presses in a row cannot
      // both get through.
      if (state.getSnapshot().busy) return;
      state.publish({ busy: true, error: '' });
      try {
        await withWriteTimeout(() => create(profile, intent));
      } catch (error) {
        // If this look fails too, the space counts as absent, and the person is told about the
        // first failure, not about this one.
        const isThere = await withWriteTimeout(hasSpace).catch(() => false);
        if (!isThere) {
          if (!disposed) state.publish({ busy: false, error: onboardingErrorMessage(error) });
          return;
        }
      }
      // Busy is left on after a success, so a further press cannot send the command again while
      // the screen is being left.
      if (!disposed) onDone();
    },
    dispose() {
      // A running command is not cancelled. The flag keeps its late result from publishing or
      // calling onDone.
      disposed = true;
      state.clear();
    },
  });
}

type Completion = ReturnType<typeof createOnboardingCompletion>;

/** Another account starts afresh. */
export function useOnboardingCompletion(options: CompletionOptions) {
  const [state, { clearError, complete }] = useController<
    ReturnType<Completion['getSnapshot']>,
    Completion
  >(() => createOnboardingCompletion(options), options.accountId);
  return { ...state, clearError, complete };
}
