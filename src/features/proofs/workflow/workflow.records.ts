import type { CallGuard } from '#backend/call.records.ts';
import type { HintOptions, Unsubscribe } from '#backend/hintChannels.records.ts';
import { codeError, errorStatus } from '#core/data/errors.ts';
import { also, oneOf, text } from '#core/data/exact.ts';
import { type Acting, asViewer } from '#core/identity/actingScope.ts';
import type { ContextRole, ScopeRef } from '#core/identity/scope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';

export const filledText = (max?: number) => also(text(1, max), (value) => value.trim() !== '');

/** For what a reader must not learn: the backend says so by null, or by nothing. */
export const isLeftOut = (value: unknown) => value === null || value === undefined;

/** From the narrowest to the widest. */
export const evidenceVisibilities = ['private', 'followers', 'public'] as const;
export const evidenceVisibility = oneOf(...evidenceVisibilities);
export type EvidenceVisibility = (typeof evidenceVisibilities)[number];

export interface LiveService {
  subscribeNotificationEvents?(onHint: () => void, options: HintOptions): Unsubscribe;
}

/** Who looks at proofs, and at whose. */
export interface ProofBinding<Service> {
  accountId: string;
  scope: ScopeRef & { role?: ContextRole | null };
  service: Service;
  /** Without one the proofs are the acting context's own. */
  target?: ProfileTarget | undefined;
  previewAsVisitor?: boolean;
  /** False keeps the workflow idle. */
  open?: boolean;
  /** The screen is in the foreground. */
  active?: boolean;
  /** Given by a page that listens to hints itself: each change makes the proofs be read again. */
  refreshKey?: string;
}

export interface ProofRead<Data, Command> {
  acting: Acting;
  target: ProfileTarget | undefined;
  previewAsVisitor: boolean;
  guard: CallGuard;
  /** Nothing but this command has happened since `data` was read: what it left alone may be reused. */
  after: { command: Command; data: Data } | null;
}

/** One kind of proof. A kind that is only read has neither `operation` nor `write`. */
export interface ProofKindDescriptor<Service, Data, Choice = never, Command = never> {
  key: string;
  list(service: Service, read: ProofRead<Data, Command>): Promise<Data>;
  /** Makes a command of what the person chose and what was read last, or throws. */
  operation?(data: Data, choice: Choice, acting: Acting): Command;
  write?(service: Service, command: Command, acting: Acting): Promise<unknown>;
  /**
   * Whether the proofs show that a command was carried out, which its lost reply cannot tell any more.
   * `before` is what was on screen when it was given.
   */
  shows?(data: Data, command: Command, acting: Acting, before: Data | undefined): boolean;
  /** Which commands carry an id, and can therefore be sent again. */
  hasId?(command: Command): boolean;
}

/** The members of a visitor's read that say whose proofs are wanted, and by whom. */
export const visitOf = ({
  acting,
  target,
  previewAsVisitor,
}: Pick<ProofRead<unknown, unknown>, 'acting' | 'target' | 'previewAsVisitor'>) => ({
  context_type: 'worker' as const,
  context_id: (target ?? acting).context_id,
  ...asViewer(acting),
  view_mode: 'authenticated_visitor' as const,
  preview_as_visitor: previewAsVisitor,
});

/** Ends the making of a command; `advice` tells the person what to mend. */
export function refuseChoice(code: string, advice?: string): never {
  throw codeError(code, { advice });
}

export const adviceOf = (refusal: unknown): string =>
  (refusal as { advice?: string } | null)?.advice ?? 'Scelta non valida. Aggiorna e riprova.';

/** Why an author cannot vouch for somebody now. A company that is paused vouches for nobody. */
export const apartFrom = ({ context_type }: Pick<ProfileTarget, 'context_type'>): string =>
  `Non siete più collegati${context_type === 'company' ? ', o l’azienda è in pausa' : ''}`;

export const cannotAct = 'Il profilo attivo non può farlo.';
const notTaken = 'I dati non sono stati accettati. Controllali e riprova.';
const reasons: Readonly<Record<number, string>> = {
  400: notTaken,
  403: cannotAct,
  404: 'Ciò a cui si riferisce non è più disponibile.',
  409: 'I dati sono appena cambiati. Controllali e riprova.',
  413: notTaken,
  422: notTaken,
};

/** All that the backend says of a refusal is its status. */
export const reasonOf = (error: unknown): string | null => reasons[errorStatus(error) ?? 0] ?? null;

/** What speaks against a choice; null when its command can be made. */
export function obstacleTo(choose: () => unknown): string | null {
  try {
    choose();
    return null;
  } catch (refusal) {
    return adviceOf(refusal);
  }
}
