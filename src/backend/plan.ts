import { codeError } from '#core/data/errors.ts';
import { isRecord } from '#core/data/guards.ts';
import type { Offered } from './boundaries.ts';
import type { Capability, ProviderName } from './capability.ts';
import { missingOperation } from './lazyAdapter.ts';
import { type CapabilityName, capabilityManifest, type OperationOf } from './manifest.ts';

type Manifest = Readonly<Record<string, Capability>>;
type CheckedPlan = Readonly<Record<string, ProviderName | null>>;

/** The old provider serves whatever a plan does not name and need not name. */
const defaultProviderPlan: Readonly<Record<string, ProviderName>> = Object.freeze(
  Object.fromEntries(
    Object.entries<Capability>(capabilityManifest)
      .filter(([, capability]) => !capability.requiresExplicitSelection)
      .map(([name]) => [name, 'base44' as const]),
  ),
);

function capabilityPlanError(code: string, capability?: string, provider?: unknown) {
  const status = code === 'CAPABILITY_NOT_READY' ? 501 : 500;
  return codeError(code, { status, capability, provider });
}

/** Completes a plan with the default one, or throws the first fault. */
export function checkProviderPlan(plan: unknown, manifest: Manifest): CheckedPlan {
  if (!isRecord(plan)) throw capabilityPlanError('INVALID_PROVIDER_PLAN');
  const stranger = Object.keys(plan).find((name) => !Object.hasOwn(manifest, name));
  if (stranger !== undefined) {
    throw capabilityPlanError('UNKNOWN_CAPABILITY', stranger, plan[stranger]);
  }
  const checked = Object.entries(manifest).map(([name, capability]) => {
    const provider = plan[name] ?? defaultProviderPlan[name] ?? null;
    if (provider === null && capability.requiresExplicitSelection) return [name, null];
    if (!isProviderOf(capability, provider)) {
      throw capabilityPlanError('UNKNOWN_PROVIDER', name, provider);
    }
    if (capability.providers[provider] !== 'ready') {
      throw capabilityPlanError('CAPABILITY_NOT_READY', name, provider);
    }
    return [name, provider];
  });
  return Object.freeze(Object.fromEntries(checked));
}

function isProviderOf(capability: Capability, provider: unknown): provider is ProviderName {
  return typeof provider === 'string' && Object.hasOwn(capability.providers, provider);
}

/** The manifest's operations of a capability, as its adapter's type has them. */
export type Resolved<A, C extends CapabilityName> = C extends keyof A
  ? Readonly<Offered<A[C], OperationOf<C>>>
  : never;

interface CapabilityResolver<A> {
  providerFor(capability: string): ProviderName | null;
  /** Exactly the capability's operations, bound to their adapter; the same record each time. */
  resolve<C extends CapabilityName>(capability: C): Resolved<A, C>;
  /** For diagnosis: who serves what. */
  report(): Readonly<Record<string, CapabilityReport>>;
}

interface CapabilityReport {
  readonly provider: ProviderName | null;
  readonly status: 'ready' | 'blocked';
  readonly operations: readonly string[];
}

export function createCapabilityResolver<A extends object = object>({
  plan = defaultProviderPlan,
  adapters = {},
  manifest = capabilityManifest,
}: {
  plan?: unknown;
  adapters?: { supabase?: A; base44?: object };
  manifest?: Manifest;
} = {}): CapabilityResolver<A> {
  const checked = checkProviderPlan(plan, manifest);
  const resolved = new Map<string, object>();

  function capabilityOf(name: string): Capability {
    if (!Object.hasOwn(manifest, name)) throw capabilityPlanError('UNKNOWN_CAPABILITY', name);
    return manifest[name]!;
  }

  function bind(name: string): object {
    const { operations } = capabilityOf(name);
    const provider = checked[name] ?? null;
    if (provider === null) throw capabilityPlanError('CAPABILITY_NOT_READY', name, null);
    const installed: Record<string, unknown> = { ...adapters[provider] };
    const adapter = installed[name];
    if (typeof adapter !== 'object' || adapter === null) {
      throw capabilityPlanError('ADAPTER_NOT_INSTALLED', name, provider);
    }
    if (missingOperation(adapter, operations)) {
      throw capabilityPlanError('ADAPTER_CONTRACT_MISMATCH', name, provider);
    }
    const members = adapter as Record<string, () => unknown>;
    const entries = operations.map((operation) => [operation, members[operation]!.bind(adapter)]);
    return Object.freeze(Object.fromEntries(entries));
  }

  return Object.freeze<CapabilityResolver<A>>({
    providerFor(capability) {
      capabilityOf(capability);
      return checked[capability] ?? null;
    },
    resolve<C extends CapabilityName>(capability: C) {
      const held = resolved.get(capability) ?? bind(capability);
      resolved.set(capability, held);
      return held as Resolved<A, C>;
    },
    report: () =>
      Object.freeze(
        Object.fromEntries(
          Object.entries(manifest).map(([name, { operations, providers }]) => {
            const provider = checked[name] ?? null;
            const status = provider ? providers[provider] : 'blocked';
            return [name, Object.freeze({ provider, status, operations })];
          }),
        ),
      ),
  });
}
