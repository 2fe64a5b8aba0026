/*
 * Lays out the managed company page: hero, status and tools, then the tabs, and last either the
 * open dialog or the editor's notice. useOwnerPage builds one page object that the children share,
 * so a card that calls `open` changes what is rendered at the bottom here. Tab panels are hidden
 * rather than removed when another tab is chosen.
 */
import { useParkable } from '#core/hooks/useParkable.ts';
import { isActingRole } from '#core/identity/scope.ts';
import { useCompanyTabs } from '#features/company-profile/page/useCompanyTabs.ts';
import { PageNotice } from '#features/profile/owner/EditorNotices.tsx';
import { ProfileColumn } from '#features/profile/page/ProfileColumn.tsx';
import { ProfileTabsBar } from '#features/profile/tabs/ProfileTabsBar.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { CompanyOwnerCards } from './CompanyOwnerCards.tsx';
import { CompanyOwnerDialogs } from './CompanyOwnerDialogs.tsx';
import { CompanyOwnerHero, CompanyOwnerStatus } from './CompanyOwnerHero.tsx';
import { CompanyOwnerTools } from './CompanyOwnerTools.tsx';
import type { CompanyEditor } from './useCompanyEditor.ts';
import { type OwnerPageInputs, useOwnerPage } from './useOwnerPage.ts';

/** It stays mounted through reads and saves, with its scroll position, its tab and what is open. */
export function CompanyOwnerPage(inputs: OwnerPageInputs) {
  const page = useOwnerPage(inputs);
  const { runtime, editor, permissions, dialog, isIdle } = page;
  const { parts, scope, active } = runtime;

  // A tab exists only if its part was supplied. The activity tab also needs the edit permission
  // and a role that can act.
  const { tab, isBuilt, show, bar } = useCompanyTabs({
    jobs: parts.jobs !== undefined,
    activity:
      parts.activity !== undefined && permissions.can_edit_profile && isActingRole(scope.role),
  });
  // Builds a panel once `isBuilt` allows it and then only hides it, which keeps its state. The
  // part learns that it is out of sight through `active`: on the profile tab, a built jobs panel
  // gets false even while the page itself is active.
  const panel = (one: 'jobs' | 'activity', label: string) =>
    isBuilt(one) && (
      <section aria-label={label} hidden={tab !== one} className="min-h-[70dvh]">
        <ProfileColumn>{parts[one]?.({ active: active && tab === one })}</ProfileColumn>
      </section>
    );

  // All the conditions must hold. The order counts, since `&&` stops at the first false:
  // `keepSessionView` is not called while the page is busy, on the jobs tab or holding an editor
  // that cannot be retained. The last test looks through the whole document, so it also finds
  // dialogs that are not in the page's own `dialog` value.
  useParkable(
    runtime.canParkRef,
    () =>
      isIdle &&
      tab !== 'jobs' &&
      editor.canRetain() &&
      runtime.keepSessionView() &&
      !document.querySelector('[role=dialog][data-state=open]'),
  );

  // The ready mark becomes `undefined` when not painted, because React would write a false `data-`
  // value as the text "false". The notice gives way to an open dialog; the quick edit, for one,
  // shows the editor's notice in its own footer.
  return (
    <article
      aria-label="Editor azienda"
      data-ui-navigation-ready="true"
      data-persistent-page-ready={page.isPainted || undefined}
    >
      <CompanyOwnerHero page={page} onJobsClick={parts.jobs && (() => show('jobs'))} />
      <ProfileColumn>
        <CompanyOwnerStatus page={page} />
        <CompanyOwnerTools page={page} />
      </ProfileColumn>
      <ProfileTabsBar {...bar}>
        <section aria-label="Profilo aziendale" hidden={tab !== 'profile'}>
          <ProfileColumn>
            <CompanyOwnerCards page={page} active={active && tab === 'profile'} />
          </ProfileColumn>
        </section>
        {panel('jobs', 'Annunci aziendali')}
        {panel('activity', 'Attività aziendale')}
      </ProfileTabsBar>
      {dialog ? (
        <CompanyOwnerDialogs page={page} dialog={dialog} />
      ) : (
        <CompanyNotice editor={editor} />
      )}
    </article>
  );
}

function CompanyNotice({ editor }: { editor: CompanyEditor }) {
  // An error, or a phase other than ready, wins over the interruption and goes to PageNotice. The
  // reconnection text therefore appears only when a broken transport is the whole story.
  const isInterrupted = editor.transportInterrupted && editor.phase === 'ready' && !editor.error;
  if (!isInterrupted) return <PageNotice editor={editor} />;
  return (
    <div className="ql-profile-reconnection">
      <CommandNotice
        unasked
        retryLabel="Riprova aggiornamento"
        busy={editor.rechecking}
        onRetry={() => void editor.refresh()}
      >
        Aggiornamento del profilo interrotto. I comandi saranno disponibili dopo la verifica.
      </CommandNotice>
    </div>
  );
}
