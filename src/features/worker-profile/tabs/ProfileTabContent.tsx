import type { ReactNode } from 'react';
import type { IdentityImageOptions } from '#storage/images/useIdentityImage.ts';
import type { SectionAccess } from '../page/audiences.records.ts';
import type { CvSections, ReviewsSummary, WorkerProfile } from '../page/profile.records.ts';

/** The proofs of a worker's skills, once they are read. */
export interface EvidenceQuery {
  data: { skills?: readonly unknown[] } | null;
  isSuccess: boolean;
}

export interface ProfileTabContentProps {
  activeTab: string;
  profile: WorkerProfile;
  sections: CvSections;
  sectionAccess: Partial<SectionAccess>;
  isOwner?: boolean;
  viewMode?: string;
  previewAsVisitor?: boolean;
  anonymousMode?: boolean;
  presentationActive?: boolean;
  reviewsSummary?: ReviewsSummary | null;
  evidenceQuery?: EvidenceQuery;
  /** On the card of skills, and below it. */
  skillsAction?: ReactNode;
  skillsFooter?: ReactNode;
  referencesContent?: ReactNode;
  /** How the pictures of the portfolio are read; each adds its `assetId`. */
  imageReader?: IdentityImageOptions;
  agendaContent?: ReactNode;
  activityContent?: ReactNode;
}

const tabContent: Readonly<Record<string, (props: ProfileTabContentProps) => ReactNode>> = {
  profile: () => null,
  experience: () => null,
  agenda: ({ agendaContent }) => agendaContent,
  activity: ({ activityContent }) => activityContent,
};

/** What the chosen tab of a worker's profile shows. Tabs that a page adds, it fills itself. */
export function ProfileTabContent(props: ProfileTabContentProps) {
  return (
    <div data-reveal-skip="" className="flex flex-col gap-3 empty:hidden">
      {tabContent[props.activeTab]?.(props)}
    </div>
  );
}
