/*
 * Draws the shared parts of an agreement's card, which callers fill with their own head, facts and
 * levels. AgreementCard lays out the head, the name and the children, then hands `details` to
 * AgreementDetails, which leaves them unmounted until its button is pressed. AgreementSource goes
 * in those details, with the AgreementLevel blocks as its children. Whether a card is open is
 * state of AgreementDetails alone, so one card opens without touching another.
 */
import type { ReactNode } from 'react';
import { webAddress } from '#core/routing/address.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { ExternalIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { AgreementDetails } from './AgreementDetails.tsx';
import {
  agreementFamilyLabel,
  formatEuroAmount,
  hasVerifiedEconomicData,
} from './agreement.records.ts';

/**
 * A text that may be absent or null. An empty one counts as absent wherever the components below
 * test it by truthiness.
 */
type Words = string | null | undefined;

interface AgreementCardProps {
  agreement: { is_primary: boolean; agreement_family?: Words };
  /**
   * May be empty: the article then carries no aria-label at all, instead of an empty one.
   */
  name: string;
  /** Above the name. */
  head: ReactNode;
  /** On the button that opens the details. */
  invitation: string;
  /** Mounted only while they are open. */
  details: ReactNode;
  className: string;
  /**
   * Below the name and in view from the start, unlike `details`.
   */
  children: ReactNode;
}

/** A collective agreement that a company applies, as its visitors and its managers see it. */
export function AgreementCard({ agreement, name, ...props }: AgreementCardProps) {
  // The family goes under the name of a secondary agreement only; a primary one, or one without a
  // family, gets no such line.
  const { is_primary: isPrimary, agreement_family: family } = agreement;
  return (
    <article
      aria-label={name || undefined}
      className={cx('overflow-hidden border border-line', props.className)}
    >
      <div className="flex flex-col gap-2 p-3 wrap-anywhere">
        {props.head}
        <div>
          <p className="font-semibold text-pretty">{name}</p>
          {!isPrimary && family && (
            <p className="text-xs text-muted">{agreementFamilyLabel(family)}</p>
          )}
        </div>
        {props.children}
      </div>
      <AgreementDetails invitation={props.invitation}>{props.details}</AgreementDetails>
    </article>
  );
}

/** One thing that the company says about the agreement; nothing where it says nothing. */
export function AgreementFact({ label, text }: { label: string; text: Words }) {
  // The label goes with the text: an absent, null or empty one cuts the expression short, so a
  // label with nothing after it cannot appear.
  return (
    text && (
      <p>
        <span className="text-muted">{label}:</span> {text}
      </p>
    )
  );
}

interface AgreementSourceProps {
  agreement: { scope_description?: Words; source_url?: Words };
  /** The levels. */
  children: ReactNode;
}

/** What is behind the card: whom the agreement is for, its levels, and where it can be read. */
export function AgreementSource({ agreement, children }: AgreementSourceProps) {
  // A falsy result leaves out the button alone; the scope and the levels still show.
  const source = webAddress(agreement.source_url);
  return (
    <>
      {agreement.scope_description && <p className="text-muted">{agreement.scope_description}</p>}
      {children}
      {source && (
        <Button
          size="sm"
          variant="outline"
          icon={ExternalIcon}
          href={source}
          className="self-start"
        >
          Apri fonte ufficiale CNEL
        </Button>
      )}
    </>
  );
}

interface AgreementLevelProps {
  /**
   * The pay fields come from what hasVerifiedEconomicData accepts, so a change there reaches this
   * type too.
   */
  level: Parameters<typeof hasVerifiedEconomicData>[0] &
    Partial<Record<'level_code' | 'level_name' | 'role_summary', Words>>;
  verifiedLabel: string;
  /** The minimum pay, by its label. */
  minimums: Record<string, unknown>;
  children?: ReactNode;
}

export function AgreementLevel({ level, verifiedLabel, ...props }: AgreementLevelProps) {
  const isVerified = hasVerifiedEconomicData(level);
  return (
    <div className="flex flex-col gap-2 rounded-md bg-sunken p-3">
      <div className="flex items-start justify-between gap-2">
        <div className="min-w-0">
          <p className="font-semibold">
            {level.level_code} · {level.level_name}
          </p>
          {level.role_summary && <p className="text-xs text-muted">{level.role_summary}</p>}
        </div>
        <StatusPill tone={isVerified ? 'green' : 'amber'}>
          {isVerified ? verifiedLabel : 'In revisione'}
        </StatusPill>
      </div>
      <dl className="grid gap-1 sm:auto-cols-fr sm:grid-flow-col sm:gap-3">
        {Object.entries(props.minimums).map(([label, amount]) => {
          // Null for a missing, blank, negative or non-numeric amount, which then reads `Non
          // disponibile`. Zero is an amount like the others: 0 and '1500.50' are formatted, '' and
          // -1 are not.
          const value = formatEuroAmount(amount);
          return (
            <div key={label} className="flex items-baseline justify-between gap-x-2 sm:flex-col">
              <dt className="text-xs text-muted">{label}</dt>
              <dd className={value ? 'font-semibold tabular-nums' : 'text-muted'}>
                {value || 'Non disponibile'}
              </dd>
            </div>
          );
        })}
      </dl>
      {props.children}
    </div>
  );
}

interface CodeBadgeProps {
  agreement: { cnel_code?: Words; agreement_family?: Words };
  /** For one that has no code. */
  otherwise?: string | undefined;
}

/**
 * A code wins over the rest. Without one the chip shows `otherwise`, and the family's label only
 * where that is null or undefined: `??` keeps an empty text.
 */
export const AgreementCodeBadge = ({ agreement, otherwise }: CodeBadgeProps) =>
  agreement.cnel_code ? (
    <Chip tone="sky">CNEL {agreement.cnel_code}</Chip>
  ) : (
    <Chip>{otherwise ?? agreementFamilyLabel(agreement.agreement_family)}</Chip>
  );
