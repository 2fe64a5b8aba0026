/** The code of the pages with which many a visit begins, apart from the table of all pages. */
export const mainPages = {
  '/Messaggi': () => import('#features/chat/messages/MessagesPage.tsx'),
  '/ProfiloLavoratore': () => import('#features/worker-editor/owner/WorkerOwnerPage.tsx'),
  '/GestioneAzienda': () => import('#features/company-management/owner/CompanyOwnerProfile.tsx'),
  '/Azienda': () => import('#features/jobs/hub/CompanyHubScreen.tsx'),
  '/Lavoro': () => import('#features/jobs/hub/WorkHubScreen.tsx'),
  '/Network': () => import('#features/network/connections/NetworkPage.tsx'),
  '/Cerca': () => import('#features/network/directory/DirectorySearchScreen.tsx'),
  '/Esplora': () => import('#features/jobs/discovery/JobSearchScreen.tsx'),
  '/DisponibilitaLavoratore': () => import('#features/agenda/screen/AgendaRoute.tsx'),
  '/Notifiche': () => import('#features/notifications/centre/NotificationsScreen.tsx'),
  '/Candidature': () => import('#features/jobs/applications/ApplicationsScreen.tsx'),
  '/Accordi': () => import('#features/jobs/agreements/AgreementsPage.tsx'),
  '/Post': () => import('#features/posts/detail/PostDetailPage.tsx'),
};

/** Whether the page shows what is also counted in the header. */
export const consistsOfCounts = (path: string) => path === '/Notifiche';
