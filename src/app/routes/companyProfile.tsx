/*
 * Renders a company's public page for a given target, be it another company or the viewer's own.
 * renderCompanyProfile decides how the page is presented and hands over the services, while
 * companyProfileParts adds the pieces from other features: the application control, stories and
 * post cards. The code of the page and of the post card is fetched ahead, once afterFirstPage has
 * resolved, so that it does not compete with the first page.
 */
import type { ReactNode } from 'react';
import type { Shell } from '#app/shell/useShell.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { CompanyProfileParts } from '#features/company-profile/page/runtime.records.ts';
import { ProfileEphemeralSection } from '#features/ephemeral/stories/ProfileEphemeralSection.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import { renderApplicationControl } from './applications.tsx';

const CompanyPublicProfile = lazyView(async () => ({
  default: (await import('#features/company-profile/CompanyPublicProfile.tsx'))
    .CompanyPublicProfile,
}));
const PostCard = lazyView(async () => ({
  default: (await import('#features/posts/card/PostCard.tsx')).PostCard,
}));
// Every company on Home leads here.
void afterFirstPage.then(() => Promise.all([CompanyPublicProfile.preload(), PostCard.preload()]));

/** The own company is shown as strangers see it; without its content, as the web does. */
export function renderCompanyProfile(shell: Shell, target: ProfileTarget): ReactNode {
  // Two flags come out of isOwn and content. Another company: both false. The own company with a
  // content service: publicPreview. The own company with null as the service: anonymous. They are
  // never both true.
  const { services, runtime, scope } = shell;
  // Type and id must both match, so a viewer in a worker context is treated as a visitor even if
  // the ids were equal.
  const isOwn = scope.context_type === 'company' && scope.context_id === target.context_id;
  // Kept in a variable because it does two jobs below: it is the service passed to the page, and
  // its being null selects the anonymous view of the own company.
  const content = services.companyPublicContentService;
  return (
    <CompanyPublicProfile
      publicPreview={isOwn && content !== null}
      anonymous={isOwn && content === null}
      accountId={shell.accountId}
      authGeneration={shell.auth.authGeneration}
      scope={scope}
      target={target}
      foreground={shell.publicForeground}
      isInteractive={shell.isInteractive}
      presentationCache={runtime.presentationCache}
      localImages={runtime.localImages}
      profileService={services.companyProfileService}
      mediaService={services.companyMediaService}
      publicContentService={content}
      notificationService={services.notificationService}
      inboundService={services.companyInboundService}
      insightService={services.companyInsightService}
      networkService={isOwn ? undefined : services.networkService}
      chatService={services.chatService}
      navigation={shell.chat}
      parts={companyProfileParts(shell, target)}
    />
  );
}

/** What other features show on a company's page. */
function companyProfileParts(shell: Shell, target: ProfileTarget): CompanyProfileParts {
  // networkService is withheld from the page for the own company, but the parts below are built
  // the same way for every target.
  const { services, scope } = shell;
  return {
    // onReload comes from the page, so the control can have the page's data read again after a
    // change.
    application: (job, onReload) => renderApplicationControl(shell, job, onReload),
    ...(shell.ephemeralEnabled && {
      // The key is missing altogether when stories are switched off. sectionAccess is decided by
      // the page and only handed through here.
      stories: (sectionAccess) => (
        <ProfileEphemeralSection
          profileActivity
          targetType="company"
          targetId={target.context_id}
          sectionAccess={sectionAccess}
        />
      ),
    }),
    // postService also serves as the comment service. Two separate signals reach the card:
    // isViewActive says whether its section is shown, isCurrentView whether the shell is
    // interactive. isPreview makes the card treat even the company's own people as visitors.
    post: (post, { active, isPreview }) => (
      <PostCard
        post={post}
        currentUser={shell.user}
        postService={services.postService}
        commentService={services.postService}
        postWorkflow={services.postWorkflow}
        chatService={services.chatService}
        forceVisitor={isPreview}
        mediaViewer={{ context_type: scope.context_type!, context_id: scope.context_id! }}
        isViewActive={active}
        isCurrentView={shell.isInteractive}
        onOpenSupabaseDetail={shell.post.onOpenSupabaseDetail}
        onOpenSupabaseProfile={shell.post.onOpenSupabaseProfile}
      />
    ),
  };
}
