/*
 * Draws the plans side by side as cards, with their features and a button to register interest. It
 * keeps no state: the plans say what is current or already requested, the caller says whether a
 * request may be made now, and a click hands the plan's id back through `onRequest`.
 */
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { CheckIcon, FlashIcon, StarIcon, TimeIcon, ValueIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { CardHeading } from '#ui/surfaces/CardHeading.tsx';
import type { Plan, PlanFeature } from './plans.records.ts';

/**
 * Shared by the grid and its cards, so the grid can pass these props on untouched.
 */
interface Requesting {
  canRequest: boolean;
  onRequest(planId: string): void;
}

/**
 * Indexed by a plan's `tier`, so the order matters: tier 0 gets the sky tone, 1 indigo and 2
 * violet.
 */
const planTierStyle = [
  { Sign: ValueIcon, tone: 'sky' },
  { Sign: FlashIcon, tone: 'indigo' },
  { Sign: StarIcon, tone: 'violet' },
] as const;

export function PlanGrid({ plans, ...requesting }: Requesting & { plans: readonly Plan[] }) {
  return (
    <div className="grid gap-3 md:grid-cols-3">
      {plans.map((plan) => (
        <PlanCard key={plan.id} plan={plan} {...requesting} />
      ))}
    </div>
  );
}

function PlanCard({ plan, canRequest, onRequest }: Requesting & { plan: Plan }) {
  const { id, name, tier, current, requested } = plan;
  // The `!` relies on the tier being 0, 1 or 2, which the plan check in the records file enforces.
  // A further tier needs a row in the table first, or this destructuring throws.
  const { Sign, tone } = planTierStyle[tier]!;
  // The current plan shows a line of text where the others have a button, so no interest can be
  // sent for it. On the others the button is disabled when requests are not allowed or when the
  // interest is already registered; in the second case the label and icon change as well.
  return (
    <Card as="article" aria-label={name} className="flex flex-col gap-4">
      <CardHeading icon={Sign} tone={tone} level={3} eyebrow={`Livello ${tier}`} title={name}>
        <StatusPill tone={current ? 'green' : 'grey'}>
          {current ? 'Attivo' : 'In arrivo'}
        </StatusPill>
      </CardHeading>
      <p className="text-pretty text-muted">{plan.description}</p>
      <p className="rounded-md bg-sunken p-3">
        <span className="block text-xs text-muted">Prezzo</span>
        <span className="font-semibold">
          {id === 'free' ? 'Gratuito durante la beta' : 'Da definire prima del lancio'}
        </span>
      </p>
      <ul className="flex grow flex-col gap-3">
        {plan.features.map((feature) => (
          <PlanFeatureRow key={feature.key} feature={feature} />
        ))}
      </ul>
      {current ? (
        <p className="flex min-h-11 items-center justify-center font-semibold text-green-ink">
          Piano attuale
        </p>
      ) : (
        <Button
          icon={requested ? CheckIcon : undefined}
          disabled={!canRequest || requested}
          onClick={() => onRequest(id)}
        >
          {requested ? 'Interesse registrato' : 'Salva interesse'}
        </Button>
      )}
    </Card>
  );
}

/**
 * Anything other than `active` is shown as still to come, with the clock icon and muted text.
 */
function PlanFeatureRow({ feature: { label, detail, availability } }: { feature: PlanFeature }) {
  const isActive = availability === 'active';
  const Mark = isActive ? CheckIcon : TimeIcon;
  return (
    <li>
      <p
        className={cx(
          'flex items-center gap-1.5 text-xs',
          isActive ? 'text-green-ink' : 'text-muted',
        )}
      >
        <Mark className="size-3.5" />
        {isActive ? 'Disponibile' : 'In arrivo'}
      </p>
      <p className="font-semibold">{label}</p>
      <p className="text-pretty text-muted">{detail}</p>
    </li>
  );
}
