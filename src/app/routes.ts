/*
 * Binds the application's paths to the screens exported by the route modules, in two tables: one
 * for screens that stay mounted and one for plain pages and redirects. The path is set here, while
 * the spread entry brings the rest. Since the spread comes after it, a path inside an entry would
 * replace the one written here. Order is part of the meaning: '/ProfiloLavoratore' stands twice in
 * the first table, the owner's editor before the preview, and both again give way to further
 * entries in the second. The expectations in routes.test.ts hold these choices in place.
 */
import { leadingHome, spotifySettingsPath } from '#core/routing/paths.ts';
import * as admin from './routes/admin.tsx';
import * as agenda from './routes/agenda.tsx';
import * as applications from './routes/applications.tsx';
import * as career from './routes/career.tsx';
import * as chat from './routes/chat.tsx';
import * as companyManagement from './routes/companyManagement.tsx';
import * as composer from './routes/composer.tsx';
import * as creator from './routes/creator.tsx';
import type { PlainEntry, RetainedEntry } from './routes/entries.ts';
import * as help from './routes/help.tsx';
import * as jobPublication from './routes/jobPublication.tsx';
import * as jobs from './routes/jobs.tsx';
import * as network from './routes/network.tsx';
import * as notifications from './routes/notifications.tsx';
import * as posts from './routes/posts.tsx';
import * as profiles from './routes/profiles.tsx';
import * as proofs from './routes/proofs.tsx';
import * as radar from './routes/radar.tsx';
import * as workerEditor from './routes/workerEditor.tsx';

/** Screens that stay mounted while hidden. Of several with one path, the first that applies. */
export const retainedRoutes: readonly RetainedEntry[] = [
  { path: '/Home', ...posts.home },
  { path: '/Messaggi', ...chat.messages },
  { path: '/ProfiloLavoratore', ...workerEditor.owner },
  { path: '/ProfiloLavoratore', ...profiles.preview },
  { path: '/GestioneAzienda', ...companyManagement.owner },
  { path: '/Azienda', ...jobs.companyHub },
  { path: '/Lavoro', ...jobs.workHub },
  { path: '/Accordi', ...applications.agreements },
  { path: '/Premium', ...notifications.plans },
  { path: '/CompanyIntelligence', ...companyManagement.intelligence },
  { path: '/Network', ...network.connections },
  { path: ['/CompanyRadar', '/TalentRadar'], ...radar.companyRadar },
  { path: '/Cerca', ...network.directory },
  { path: '/Esplora', ...jobs.search },
  { path: '/DisponibilitaLavoratore', ...agenda.agenda },
  { path: '/SmartMatches', ...radar.matches },
  { path: '/SkillMatching', ...career.skillMatching },
  { path: '/PostSalvati', ...composer.savedPosts },
  { path: '/PostNascosti', ...composer.hiddenPosts },
  { path: '/News', ...posts.news },
  { path: '/MarketIntelligence', ...admin.market },
  { path: '/ModerazioneRecensioni', ...admin.reviewModeration },
  { path: '/ModerazionePost', ...admin.postModeration },
];

/**
 * Some paths stand here as well as above, for the cases the kept screens do not take. '/Azienda'
 * opens the kept hub for a company, and a worker is redirected to '/Lavoro'. Keep the three
 * '/ProfiloLavoratore' entries in order: a company without a workerId is sent to
 * '/GestioneAzienda', an address with '?workerId=m1' goes to the entry shared by both profile
 * paths, and the worker's own address with an extra parameter, such as '?manage=visibility&a=b',
 * reaches a page of the single path. Moving one entry ahead of another can change which of them
 * answers.
 */
export const plainRoutes: readonly PlainEntry[] = [
  { path: leadingHome, redirect: '/Home' },
  { path: '/auth/spotify', redirect: spotifySettingsPath },
  { path: '/Azienda', redirect: '/Lavoro' },
  { path: '/Post', ...posts.post },
  { path: '/ProfiloLavoratore', ...profiles.ownAsCompany },
  { path: ['/ProfiloLavoratore', '/ProfiloAzienda'], ...profiles.byId },
  { path: '/ProfiloLavoratore', ...profiles.byAlias },
  { path: '/CreaPost', ...composer.createPost },
  { path: '/CreaStory', ...creator.createStory },
  { path: '/CreaReel', ...creator.createReel },
  { path: '/Candidature', ...applications.applications },
  { path: '/Annunci', ...jobPublication.ownedJobs },
  { path: '/NuovaRichiesta', ...jobPublication.publication },
  { path: '/Notifiche', ...notifications.inbox },
  { path: '/SignalCenter', ...radar.signalCenter },
  { path: '/ProvePratiche', ...proofs.practicalTests },
  { path: '/ReferenzeProfessionali', ...proofs.references },
  { path: '/AnalyticsLavoratore', ...career.analytics },
  { path: '/Gamification', ...career.progress },
  { path: '/AnalyticsAzienda', ...companyManagement.analytics },
  { path: '/Impostazioni', ...notifications.settings },
  { path: '/Aiuto', ...help.help },
  { path: '/AdminDashboard', ...admin.area },
  { path: '/AdminAccountReset', ...admin.accountReset },
  { path: '/AdminCompanyVerification', ...admin.verification },
  { path: '/admin/monitor', ...admin.monitor },
  { path: '/AdminCnelImport', ...admin.payTables },
];
