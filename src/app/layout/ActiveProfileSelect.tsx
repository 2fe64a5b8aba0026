import { requestDraftNavigation } from '#core/routing/navigationHistory.ts';
import { hasProfileChoice, type UserContextValue } from '#core/identity/userContext.ts';
import { IdentityPill } from '#ui/header/IdentityPill.tsx';

/** The shell takes what a native select would hand it: "worker:<id>" or "company:<id>". */
export type SwitchContext = (event: { target: { value: string } }) => unknown;

interface ActiveProfileSelectProps {
  contexts: Pick<UserContextValue, 'activeContext' | 'workerProfile' | 'companies' | 'recheck'>;
  displayName: string;
  disabled: boolean;
  onSwitchContext: SwitchContext;
}

/** Changes who one acts as, with the phone's own list of choices. */
export function ActiveProfileSelect({
  contexts: { activeContext, workerProfile, companies, recheck },
  displayName,
  disabled,
  onSwitchContext,
}: ActiveProfileSelectProps) {
  if (!hasProfileChoice({ workerProfile, companies })) return null;
  return (
    <IdentityPill
      isCompany={activeContext.context_type === 'company'}
      name={displayName}
      disabled={disabled}
    >
      <select
        aria-label="Profilo attivo"
        title={displayName}
        value={`${activeContext.context_type}:${activeContext.context_id}`}
        disabled={disabled}
        // Companies are closed and teams are left elsewhere, of which no hint tells.
        onPointerDown={recheck}
        onChange={({ target: { value } }) =>
          requestDraftNavigation(() => void onSwitchContext({ target: { value } }))
        }
        className="absolute inset-x-0 -inset-y-1 cursor-pointer appearance-none text-base text-text opacity-0"
      >
        {workerProfile && (
          <option value={`worker:${workerProfile.id}`}>
            {workerProfile.full_name || 'Lavoratore'}
          </option>
        )}
        {companies.map((company) => (
          <option key={company.id} value={`company:${company.id}`}>
            {company.name}
          </option>
        ))}
      </select>
    </IdentityPill>
  );
}
