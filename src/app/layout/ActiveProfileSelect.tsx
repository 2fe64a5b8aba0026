import { requestDraftNavigation } from '#core/navigationHistory.ts';
import type { UserContextValue } from '#core/userContext.ts';
import { cx } from '#ui/cx.ts';
import { CompanyIcon, ExpandIcon, PersonIcon } from '#ui/icons.ts';
import { overPicture } from '#ui/header/HeaderButton.tsx';

/** The shell takes what a native select would hand it: "worker:<id>" or "company:<id>". */
export type SwitchContext = (event: { target: { value: string } }) => unknown;

interface ActiveProfileSelectProps {
  contexts: Pick<UserContextValue, 'activeContext' | 'workerProfile' | 'companies'>;
  displayName: string;
  disabled: boolean;
  overlay: boolean;
  onSwitchContext: SwitchContext;
}

/** Changes who one acts as, with the phone's own list of choices. */
export function ActiveProfileSelect({
  contexts: { activeContext, workerProfile, companies },
  displayName,
  disabled,
  overlay,
  onSwitchContext,
}: ActiveProfileSelectProps) {
  if (!workerProfile || companies.length === 0) return null;
  const Icon = activeContext.context_type === 'company' ? CompanyIcon : PersonIcon;
  return (
    <div
      className={cx(
        'relative flex h-9 max-w-56 items-center gap-1.5 rounded-full px-2.5 text-xs font-semibold outline-offset-2 outline-accent has-focus-visible:outline-2',
        overlay ? overPicture : 'border border-line bg-surface',
        disabled && 'opacity-50',
      )}
    >
      <Icon aria-hidden className="size-4 shrink-0" />
      <span aria-hidden className="min-w-0 truncate">
        {displayName}
      </span>
      <ExpandIcon aria-hidden className="size-3.5 shrink-0" />
      <select
        aria-label="Profilo attivo"
        title={displayName}
        value={`${activeContext.context_type}:${activeContext.context_id}`}
        disabled={disabled}
        onChange={({ target: { value } }) =>
          requestDraftNavigation(() => void onSwitchContext({ target: { value } }))
        }
        className="absolute inset-x-0 -inset-y-1 cursor-pointer appearance-none text-base text-text opacity-0"
      >
        <option value={`worker:${workerProfile.id}`}>
          {workerProfile.full_name || 'Lavoratore'}
        </option>
        {companies.map((company) => (
          <option key={company.id} value={`company:${company.id}`}>
            {company.name}
          </option>
        ))}
      </select>
    </div>
  );
}
