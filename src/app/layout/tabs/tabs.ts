import type { ReactNode, RefObject } from 'react';
import { HomeIcon, type Icon, JobsIcon, MessagesIcon, PersonIcon } from '#ui/icons.ts';

export type TabName = 'Home' | 'Lavoro' | 'Messaggi' | 'Profilo';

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

const tabPages: Readonly<Record<TabName, readonly string[]>> = {
  Home: ['/Home'],
  Messaggi: ['/Messaggi'],
  Profilo: [
    '/ProfiloLavoratore',
    '/GestioneAzienda',
    '/ProfiloAzienda',
    '/AnalyticsLavoratore',
    '/Gamification',
  ],
  Lavoro: [
    '/Lavoro',
    '/Azienda',
    '/Esplora',
    '/Annunci',
    '/Candidature',
    '/SmartMatches',
    '/CompanyRadar',
    '/DisponibilitaLavoratore',
  ],
};

/** The tab that a page belongs to; empty for pages outside the four. */
export function bottomTabOfPath(pathname: string): TabName | '' {
  const tabs = Object.keys(tabPages) as TabName[];
  return tabs.find((tab) => tabPages[tab].includes(pathname)) ?? '';
}
