/*
 * Decides what the team sees before, during and after the first read of its company. Control falls
 * through three returns: with data the full page, without it a cached copy if there is one, and
 * otherwise a skeleton or an error panel. The retry offered after a failure is the editor's own
 * refresh.
 */
import { offlineText } from '#core/data/refusals.ts';
import { useOwnerChrome } from '#core/page/layoutContexts.ts';
import { CompanyProfileSkeleton } from '#features/company-profile/page/CompanyProfileSkeleton.tsx';
import { ChromeBar } from '#features/profile/owner/EditorNotices.tsx';
import { CachedProfilePresentation } from '#features/profile/cached/CachedProfilePresentation.tsx';
import { ProfileReconnection } from '#features/profile/page/ProfileNotices.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { CompanyIcon, OfflineIcon, RetryIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { CompanyOwnerPage } from './CompanyOwnerPage.tsx';
import type { CompanyOwnerRuntime } from './owner.records.ts';
import { useCompanyEditor } from './useCompanyEditor.ts';

/** A company in its team's hands. The shell mounts another for another account or company. */
export default function CompanyOwnerProfile(runtime: CompanyOwnerRuntime) {
  const editor = useCompanyEditor(runtime);
  const ownerChrome = useOwnerChrome();
  // Tested before the phase, so a later failure does not take the page away as long as the editor
  // still holds data.
  if (editor.data) return <CompanyOwnerPage runtime={runtime} editor={editor} data={editor.data} />;

  // Both phases end the wait in the same way. Any other phase without data counts as still
  // loading.
  const hasFailed = editor.phase === 'error' || editor.phase === 'forbidden';
  const retry = () => void editor.refresh();
  // After a failure nothing more will be painted.
  const isPainted = hasFailed || undefined;
  // Both marks are set together, and `undefined` keeps them off the element while loading.
  // CompanyOwnerPage sets its own once there is data.
  const marks = { 'data-persistent-page-ready': isPainted, 'data-ui-navigation-ready': isPainted };
  // The cached copy stays up after a failure too; only the offer to reconnect is added to it.
  if (editor.cachedPresentation) {
    return (
      <div className="relative" {...marks}>
        <CachedProfilePresentation
          snapshot={editor.cachedPresentation}
          localImages={runtime.localImages}
        />
        {/* Outside the copy, which is inert. */}
        {ownerChrome}
        {hasFailed && <ProfileReconnection busy={false} onRetry={retry} />}
      </div>
    );
  }
  // Without a copy, a failure shows the error panel. The browser's online state picks its icon,
  // and the explaining text is added only when offline.
  return (
    <div {...marks}>
      <ChromeBar />
      {hasFailed ? (
        <section role="alert">
          <Empty
            isPage
            icon={navigator.onLine ? CompanyIcon : OfflineIcon}
            title="Profilo aziendale non disponibile"
            text={navigator.onLine ? undefined : offlineText}
            action={
              <Button icon={RetryIcon} onClick={retry}>
                Riprova
              </Button>
            }
          />
        </section>
      ) : (
        <CompanyProfileSkeleton />
      )}
    </div>
  );
}
