import type { ReactNode } from 'react';
import { Note } from '#ui/surfaces/Note.tsx';
import type { JobDetails } from '../announcement/job.records.ts';
import { changedTerms, describeShare, keptTerms } from '../announcement/terms.records.ts';

interface ChangedTermsProps {
  accepted: JobDetails;
  /** The announcement as it is now; missing while its terms are the accepted ones. */
  changed: JobDetails | null | undefined;
  title?: string;
  /** Stands below the changes, in place of what holds nonetheless. */
  children?: ReactNode;
  actions?: ReactNode;
}

/** Stands beside what was accepted, and says what the announcement has said since. */
export function ChangedTerms(props: ChangedTermsProps) {
  const { accepted, changed, title = 'L’annuncio è cambiato', actions, children } = props;
  if (!changed) return null;
  const changes = changedTerms(accepted, changed);
  if (changes.length === 0) return null;
  const kept = keptTerms(accepted, changed);
  return (
    <Note tone="amber" title={title} actions={actions}>
      <dl className="mt-1 flex flex-col gap-2">
        {changes.map(({ label, before, after }) => (
          <div key={label}>
            <dt className="text-xs">{label}</dt>
            <dd className="wrap-anywhere">
              prima {before}, adesso <strong>{after}</strong>
            </dd>
          </div>
        ))}
      </dl>
      {children ??
        (kept.length > 0 && (
          <p className="mt-2">
            Resta come accettato: {kept.map(({ label }) => label).join(', ')}.
            {describeShare(accepted, kept)}
          </p>
        ))}
    </Note>
  );
}
