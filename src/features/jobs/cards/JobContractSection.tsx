/*
 * Shows the contract side of a job in one of two ways. A job whose regime is not 'subordinate'
 * gets a short note with the regime's label and the stated reason. The others get a tinted section
 * with the agreement, its level, a pay warning, the table's figures, the extra pay and a link to
 * the source. The compliance status decides the colour, the icon and whether the minimum amounts
 * appear.
 */
import { webAddress } from '#core/routing/address.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { formatNumber } from '#core/display/format.ts';
import { ExternalIcon, SecurityIcon, WarningIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { tinted } from '#ui/tones.ts';
import type { JobDetails } from '../announcement/job.records.ts';
import {
  describeEmploymentRegime,
  formatEuroOrUnavailable as euro,
  payWarning,
} from '../announcement/labels.records.ts';
import { ValueTile } from './ValueTile.tsx';

/** The collective agreement of an employee's job, or why none applies. */
export function JobContractSection({ job }: { job: JobDetails }) {
  const { label } = describeEmploymentRegime(job);
  // A missing regime also ends here, so the code below deals with 'subordinate' alone.
  if (job.employment_regime !== 'subordinate') {
    return (
      <Note>
        <p className="text-xs">Tipo di rapporto</p>
        <p className="font-semibold text-text">{label}</p>
        {job.ccnl_not_applicable_reason && (
          <p className="wrap-anywhere">{job.ccnl_not_applicable_reason}</p>
        )}
      </Note>
    );
  }
  const warning = payWarning(job);
  // Only the exact status 'compliant' counts. Another or an absent one gives the amber tint and
  // the warning icon, and hides the three minimum pay tiles.
  const compliant = job.ccnl_compliance_status === 'compliant';
  const Sign = compliant ? SecurityIcon : WarningIcon;
  // The link at the end is rendered from this result, not from the raw field, and is left out when
  // the result is empty.
  const source = webAddress(job.ccnl_source_url);
  // Zero is treated like a missing number, so it reads 'Mensilità non indicate' and not "0
  // mensilità".
  const payments = job.ccnl_monthly_payments
    ? `${formatNumber(job.ccnl_monthly_payments)} mensilità`
    : 'Mensilità non indicate';
  // The separator belongs to this text so that it vanishes with the hours: 14 payments and 40
  // hours read "14 mensilità · 40 ore settimanali", without hours just "14 mensilità".
  const hours = job.ccnl_weekly_hours
    ? ` · ${formatNumber(job.ccnl_weekly_hours)} ore settimanali`
    : '';
  // The superminimum is tested through `Boolean` because React would print a bare 0 left over by
  // `&&`.
  return (
    <section
      aria-label="CCNL e inquadramento"
      className={cx('flex flex-col gap-3 rounded-md p-3', tinted[compliant ? 'sky' : 'amber'])}
    >
      <div className="flex gap-3">
        <Sign className="shrink-0" />
        <div className="min-w-0">
          <p className="text-xs">CCNL e inquadramento</p>
          <p className="font-semibold">{label}</p>
          {job.ccnl_name && <p>{job.ccnl_name}</p>}
          {job.ccnl_level_name && <p>{job.ccnl_level_name}</p>}
          {warning && <p className="mt-1 font-semibold">{warning}</p>}
        </div>
      </div>
      {compliant && (
        <div className="grid gap-2 sm:grid-cols-3">
          <ValueTile
            label="Minimo mensile lordo · tempo pieno"
            value={euro(job.ccnl_minimum_monthly_gross)}
          />
          <ValueTile
            label="Minimo annuale lordo · tempo pieno"
            value={euro(job.ccnl_minimum_annual_gross)}
          />
          <ValueTile label="Minimo orario lordo" value={euro(job.ccnl_minimum_hourly_gross)} />
        </div>
      )}
      <p className="text-xs">{`Tabella CCNL a tempo pieno · ${payments}${hours}. Le ore dell’offerta sono indicate nelle condizioni.`}</p>
      {Boolean(job.superminimum_monthly) && (
        <p className="font-semibold">
          Superminimo mensile: {euro(job.superminimum_monthly)} ·{' '}
          {job.superminimum_absorbable ? 'assorbibile' : 'non assorbibile'}
        </p>
      )}
      {job.variable_compensation_note && (
        <p className="rounded-md bg-surface p-3 whitespace-pre-line text-text wrap-anywhere">
          {job.variable_compensation_note}
        </p>
      )}
      {source && (
        <Button
          href={source}
          icon={ExternalIcon}
          variant="outline"
          size="sm"
          className="self-start"
        >
          Apri fonte del contratto
        </Button>
      )}
    </section>
  );
}
