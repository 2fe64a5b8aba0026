/*
 * Looks up the active tab in a table of render functions and frames the result above a blank-state
 * card. The table's entries receive the same props, so their type joins those of the sections they
 * render. The activity section is loaded only when it is first shown, with a loading frame in its
 * place meanwhile, unless the page hands in content of its own.
 */
import type { ReactNode } from 'react';
import { PersonIcon } from '#ui/icons.ts';
import { lazyView, OpeningSuspense } from '#ui/lazyView.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { TabLoadingFrame } from '../sections/kit.tsx';
import { ProfileCvSections, type ProfileCvSectionsProps } from '../sections/ProfileCvSections.tsx';
import {
  ProfileExperienceTab,
  type ProfileExperienceTabProps,
} from '../sections/ProfileExperienceTab.tsx';
import type { ActivityProps } from '../sections/WorkerProfileActivitySection.tsx';

const ActivitySection = lazyView(() => import('../sections/WorkerProfileActivitySection.tsx'));

export interface ProfileTabContentProps
  extends ProfileCvSectionsProps,
    ProfileExperienceTabProps,
    Omit<ActivityProps, 'sectionAccess'> {
  /**
   * A plain string, so a value without an entry in tabContent, such as 'posts', is accepted and
   * shows nothing.
   */
  activeTab: string;
  viewMode?: string;
  previewAsVisitor?: boolean;
  anonymousMode?: boolean;
  agendaContent?: ReactNode;
  activityContent?: ReactNode;
}

const tabContent: Readonly<Record<string, (props: ProfileTabContentProps) => ReactNode>> = {
  profile: (props) => <ProfileCvSections {...props} />,
  experience: (props) => <ProfileExperienceTab {...props} />,
  agenda: ({ agendaContent }) => agendaContent,
  // Only undefined brings in the lazy section. A page that passes null gets no tab at all, card
  // included.
  activity: ({ activityContent, ...props }) =>
    activityContent === undefined ? (
      <OpeningSuspense fallback={<TabLoadingFrame />}>
        <ActivitySection {...props} />
      </OpeningSuspense>
    ) : (
      activityContent
    ),
};

/** What the chosen tab of a worker's profile shows. Tabs that a page adds, it fills itself. */
export function ProfileTabContent(props: ProfileTabContentProps) {
  // An unknown tab gives undefined and ends like empty content: no frame and no card.
  const content = tabContent[props.activeTab]?.(props);
  if (!content) return null;
  return (
    <div data-reveal-skip="" className="ql-profile-tab">
      {content}
      <Card flush className="ql-profile-blank">
        <Empty
          icon={PersonIcon}
          title="Profilo in costruzione"
          text="Questa sezione non contiene ancora informazioni pubbliche. Torna più avanti per scoprire nuovi contenuti e aggiornamenti professionali."
        />
      </Card>
    </div>
  );
}
