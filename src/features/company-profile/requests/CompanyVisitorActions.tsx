/*
 * Shows a visitor the actions towards a company, such as connecting or following, by fitting the
 * company into the actions shared with other profiles. The entry component decides whether they
 * appear at all; the inner one reads the relationship through useProfileReader, then shows an
 * error, placeholders or the actions. Changes the visitor makes reach the reader as hints, and a
 * command settled here refreshes the relationship and sometimes the page.
 */
import type { Hints } from '#core/data/hintSubscription.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { publicAliasLink } from '#core/identity/alias.ts';
import { asTarget, isOwnChange } from '#features/network/connections/connection.records.ts';
import { ProfileVisitorActions } from '#features/profile/network/ProfileVisitorActions.tsx';
import type { SettledCommand } from '#features/profile/network/visitorActions.records.ts';
import type { ViewerRelationship } from '#features/profile/page/projection.records.ts';
import { useProfileReader } from '#features/profile/page/useProfileReader.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { PublicCompany } from '../page/projection.records.ts';
import { type CompanyProfileRuntime, isVisitor, viewerKey } from '../page/runtime.records.ts';
import {
  companyChannels,
  type CompanyProfileResource,
} from '../page/useCompanyPublicProfileResource.ts';

interface ActionsProps {
  runtime: CompanyProfileRuntime;
  company: PublicCompany;
  page: Pick<CompanyProfileResource, 'interactive' | 'isInteractive' | 'retry'>;
}

export const companyShareUrl = publicAliasLink;

export function CompanyVisitorActionsEntry(props: ActionsProps) {
  const { runtime } = props;
  // Tested before the inner component mounts, so its hooks never run without a network service.
  // The non-null assertions further down rely on this.
  const isShown = isVisitor(runtime) && runtime.scope.isReady && runtime.networkService;
  return isShown ? <CompanyVisitorActions {...props} /> : null;
}

/** A company's page does not say how the visitor stands towards it: that is read here. */
function CompanyVisitorActions({ runtime, company, page }: ActionsProps) {
  // A runtime that does not state its foreground counts as active.
  const active = runtime.foreground !== false;
  const tie = useProfileReader({
    identity: viewerKey(runtime),
    foreground: active,
    isInteractive: page.isInteractive,
    read: (assertCurrent) => readRelationship(runtime, assertCurrent),
    channels: [...companyChannels(runtime), ownCommands(runtime)],
  });

  // Called without a command, it refreshes the page as well, because undefined differs from
  // "request".
  function onChanged(settled?: SettledCommand): void {
    tie.retry();
    // A request opens no section; any other command may open or close some.
    if (settled?.command.action !== 'request') page.retry();
  }

  // A failed first read always shows the retry row. After a failed refresh with older data at
  // hand, the row appears only while the page is interactive; otherwise the actions stay in place,
  // disabled.
  if (tie.error !== null && (!tie.data || page.interactive)) {
    return (
      <div className="flex min-h-17 items-center justify-between gap-3 px-1">
        <output>Collegamento non disponibile al momento.</output>
        <Button data-retry size="sm" busy={tie.isReading} onClick={tie.retry}>
          Riprova
        </Button>
      </div>
    );
  }
  if (!tie.data) return <Placeholders />;
  // The actions work only when both the relationship and the page are interactive, so that no
  // command starts from stale data on either side.
  return (
    <ProfileVisitorActions
      runtime={{
        ...runtime,
        relationship: tie.data,
        name: company.name ?? '',
        shareUrl: companyShareUrl(company.alias),
        resourceKey: tie.key,
        active,
        interactive: tie.interactive && page.interactive,
        isInteractive: tie.isInteractive,
        onChanged,
      }}
    />
  );
}

/**
 * Builds the relationship from two replies, as the visitor's acting identity sees it.
 */
async function readRelationship(
  runtime: CompanyProfileRuntime,
  assertCurrent: () => void,
): Promise<ViewerRelationship> {
  const service = runtime.networkService!;
  const { context_type, context_id, expected_account_id } = actingOf(runtime);
  const about = { ...asTarget(runtime.target), expected_account_id };
  const follower = { follower_context_type: context_type, follower_context_id: context_id };
  // Both reads run side by side. The radar may fail without harm: null leaves is_in_radar
  // undefined and the rest is still shown. A failed connection status rejects the whole read.
  const [{ status, write_access }, radar] = await Promise.all([
    service.getConnectionStatus({ context_type, context_id, ...about }, { assertCurrent }),
    service
      .manageFollowRadar({ action: 'status', ...follower, ...about }, { assertCurrent })
      .catch(() => null),
  ]);
  // Only an accepted connection allows messages; a pending one does not.
  return {
    available: true,
    is_self: false,
    connection_status: status,
    can_message: status === 'accepted',
    can_manage: write_access.can_manage,
    is_in_radar: radar?.is_in_radar,
  };
}

/** What the visitor did to their network anywhere in the application. */
function ownCommands(runtime: CompanyProfileRuntime): Hints {
  const viewer = actingOf(runtime);
  return (onHint) =>
    runtime.networkService!.subscribeChanges((change) => {
      // Passes on only settled changes made by this viewer, so a command still under way causes no
      // early read.
      if (change.phase === 'settled' && isOwnChange(change, viewer)) onHint();
    });
}

function Placeholders() {
  const label = 'Caricamento azioni del profilo';
  // Four round placeholders in a row of fixed height hold the place until the first read ends.
  return (
    <Loading
      label={label}
      aria-label={label}
      className="mx-auto flex h-17 w-full max-w-96 justify-around"
    >
      {[1, 2, 3, 4].map((place) => (
        <Skeleton key={place} round className="size-12" />
      ))}
    </Loading>
  );
}
