/*
 * Passes shapes from `lucide` through `createIcon` once, when the module loads, and keeps the
 * results in a table. The table's names form the type that menu rows use, so a row stores a short
 * text instead of an icon. A second table goes from a page's name to its icon, taking some from
 * the first table and others ready-made from `#ui/icons.ts`.
 */
import * as shapes from 'lucide';
import { createIcon } from '#ui/createIcon.ts';
import {
  HideIcon,
  HomeIcon,
  type Icon,
  MessagesIcon,
  NewsIcon,
  NotificationsIcon,
  PeopleIcon,
  TestIcon,
} from '#ui/icons.ts';

/**
 * Left without a type annotation on purpose of the next type: declaring it as a `Record<string,
 * Icon>` would widen its keys to plain `string`.
 */
export const menuIconKeys = {
  User: createIcon(shapes.User),
  UserRound: createIcon(shapes.UserRound),
  Bookmark: createIcon(shapes.Bookmark),
  Trophy: createIcon(shapes.Trophy),
  Briefcase: createIcon(shapes.Briefcase),
  Brain: createIcon(shapes.Brain),
  ListChecks: createIcon(shapes.ListChecks),
  FileText: createIcon(shapes.FileText),
  Users: createIcon(shapes.Users),
  Award: createIcon(shapes.Award),
  Sparkles: createIcon(shapes.Sparkles),
  Search: createIcon(shapes.Search),
  BarChart3: createIcon(shapes.BarChart3),
  LineChart: createIcon(shapes.LineChart),
  Building2: createIcon(shapes.Building2),
  PlusSquare: createIcon(shapes.PlusSquare),
  Settings: createIcon(shapes.Settings),
  Crown: createIcon(shapes.Crown),
  HelpCircle: createIcon(shapes.HelpCircle),
  LogOut: createIcon(shapes.LogOut),
  ShieldAlert: createIcon(shapes.ShieldAlert),
  ShieldCheck: createIcon(shapes.ShieldCheck),
  Route: createIcon(shapes.Route),
  CalendarDays: createIcon(shapes.CalendarDays),
  Radar: createIcon(shapes.Radar),
  Radio: createIcon(shapes.Radio),
  TrendingUp: createIcon(shapes.TrendingUp),
  Activity: createIcon(shapes.Activity),
  Monitor: createIcon(shapes.Monitor),
};

/**
 * A new table entry is accepted at once, while a misspelt icon in a menu row fails to compile.
 */
export type MenuIconKey = keyof typeof menuIconKeys;

/** Pages that the menu adds by itself have a picture of their own. */
export const pageIcons: Readonly<Record<string, Icon>> = {
  AdminAccountReset: menuIconKeys.ShieldAlert,
  Home: HomeIcon,
  Esplora: menuIconKeys.Sparkles,
  Lavoro: menuIconKeys.Briefcase,
  Network: PeopleIcon,
  Messaggi: MessagesIcon,
  Annunci: menuIconKeys.ListChecks,
  SkillMatching: menuIconKeys.Award,
  Notifiche: NotificationsIcon,
  News: NewsIcon,
  PostNascosti: HideIcon,
  ReferenzeProfessionali: menuIconKeys.Award,
  ProvePratiche: TestIcon,
};
