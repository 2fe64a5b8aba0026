export type ProviderName = 'base44' | 'supabase';
type Readiness = 'ready' | 'blocked';
type Providers = Readonly<Record<ProviderName, Readiness>>;

/** One slice of a domain: what an adapter must offer, and who can serve it. */
export interface Capability<Operation extends string = string> {
  /** Planned only when a plan names it. */
  readonly requiresExplicitSelection: boolean;
  readonly service: string;
  readonly operations: readonly Operation[];
  readonly providers: Providers;
  /** Where the scope is not what the name suggests. */
  readonly note: string;
}

export function defineCapability<const O extends string>(
  service: string,
  operations: readonly O[],
  providers: Providers,
  note = '',
  requiresExplicitSelection = false,
): Capability<O> {
  return Object.freeze({
    requiresExplicitSelection,
    service,
    operations: Object.freeze([...operations]),
    providers: Object.freeze(providers),
    note,
  });
}

const servedBy =
  (base44: Readiness, supabase: Readiness) =>
  <const O extends string>(service: string, operations: readonly O[], note?: string) =>
    defineCapability(service, operations, { base44, supabase }, note, base44 === 'blocked');

export const onBoth = servedBy('ready', 'ready');
export const legacyOnly = servedBy('ready', 'blocked');
export const hostedOnly = servedBy('blocked', 'ready');
