import type { ReactNode, RefObject } from 'react';
import {
  DocumentIcon,
  HomeIcon,
  type Icon,
  JobsIcon,
  MessagesIcon,
  PersonIcon,
  ReelIcon,
  StoryIcon,
} from '#ui/icons.ts';
import type { Tone } from '#ui/tones.ts';
import type { TabName } from '../menu/menus.ts';

/** What the active context may start from the create menu. */
export interface CreateOptions {
  canPublishWork: boolean;
  canCreateEphemeral: boolean;
}

/** What either tab bar is told, the page's own and the native shell's. */
export interface TabBarProps {
  mainRef: RefObject<HTMLElement | null>;
  /** Changes at every navigation. */
  navigationKey: string;
  activePage: TabName | '';
  getTabPath: (tab: TabName) => string;
  onTabClick: () => void;
  isFullScreenPage: boolean;
  isMenuOpen: boolean;
  setIsMenuOpen: (open: boolean) => void;
  createOptions: CreateOptions;
  profileAvatar: ReactNode;
  hasUnreadMessages?: boolean;
  /** Wraps the profile tab in the switcher of saved accounts. */
  renderProfileMenu: ((tab: ReactNode) => ReactNode) | null;
}

export const tabs: readonly { name: TabName; icon: Icon }[] = [
  { name: 'Home', icon: HomeIcon },
  { name: 'Lavoro', icon: JobsIcon },
  { name: 'Messaggi', icon: MessagesIcon },
  { name: 'Profilo', icon: PersonIcon },
];

export type CreatePage = 'CreaPost' | 'CreaStory' | 'CreaReel' | 'NuovaRichiesta';

const createEntries: readonly {
  page: CreatePage;
  label: string;
  icon: Icon;
  tone: Tone;
  needs?: keyof CreateOptions;
}[] = [
  { page: 'CreaPost', label: 'Post', icon: DocumentIcon, tone: 'grey' },
  {
    page: 'CreaStory',
    label: 'Story',
    icon: StoryIcon,
    tone: 'sky',
    needs: 'canCreateEphemeral',
  },
  {
    page: 'CreaReel',
    label: 'Flash Reel',
    icon: ReelIcon,
    tone: 'orange',
    needs: 'canCreateEphemeral',
  },
  {
    page: 'NuovaRichiesta',
    label: 'Pubblica lavoro',
    icon: JobsIcon,
    tone: 'sky',
    needs: 'canPublishWork',
  },
];

export function createEntriesFor(options: CreateOptions) {
  return createEntries.filter(({ needs }) => !needs || options[needs]);
}
