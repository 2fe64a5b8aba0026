import type { RequestGate } from '#backend/requestGate.ts';
import type {
  AccountRecord,
  ContextService,
  SessionState,
  SessionViewRuntime,
} from '#core/identity/auth.ts';

/** What a code from a letter proves: whose a new account is, or one whose password was forgotten. */
export type CodeKind = 'signup' | 'recovery';

export interface LinkCommand {
  operation_id: string;
}

/** The context service of the signed-in person, with the receipts of retired ownership links. */
interface SessionContextService extends ContextService {
  profileOwnershipReady: false;
  profileOwnershipReceiptReady: true;
  getProfileOwnershipReceipt(command: LinkCommand): Promise<unknown>;
  cancelProfileOwnership(command: LinkCommand): Promise<unknown>;
}

export interface SessionHandle {
  /** Checks the session afresh; the account, or null when it is not ready. */
  refresh(): Promise<AccountRecord | null>;
  /** Shows what changed in the account, and leaves every screen as it is. */
  rereadAccount(): Promise<AccountRecord | null>;
  /** False when the sign-out could not be confirmed. */
  logout(): Promise<boolean | undefined>;
  /** The same, with the form for the next sign-in in the place of the page. */
  signInAgain(): Promise<boolean | undefined>;
  stop(): void;
}

/**
 * Owns the signed-in state of the page and lives as long as it. Its commands run one at a time and
 * fail with an Italian message; only a code tells the cases apart that a screen must know.
 */
export interface SessionRuntime extends SessionViewRuntime {
  contextService: SessionContextService;
  requestGate: RequestGate | null;
  navigateToLogin(): void;
  googleAvailable: boolean;
  legacyAccountLinkReady: false;
  legacyAccountReceiptReady: true;
  linkLegacyAccount(): Promise<never>;
  getLegacyAccountLink(command: LinkCommand): Promise<unknown>;
  cancelLegacyAccountLink(command: LinkCommand): Promise<unknown>;
  rollbackLegacyAccountLink(): Promise<never>;
  /** Settles when no command runs and no session is ending: until then commands are refused. */
  untilIdle(): Promise<void>;
  signInWithGoogle(): Promise<true>;
  cancelGoogle(): Promise<true>;
  register(email: string, password: string): Promise<true>;
  resendConfirmation(email: string): Promise<true>;
  requestRecovery(email: string): Promise<true>;
  verifyEmail(email: string, code: string, type: CodeKind): Promise<true>;
  updateRecoveredPassword(password: string, accountId: string, generation: number): Promise<true>;
  signInWithPassword(email: string, password: string): Promise<true>;
  forgetErasedAccount(accountId: string): Promise<void>;
  start(listener: { publish(state: SessionState): void; clearCache(): void }): SessionHandle;
}
