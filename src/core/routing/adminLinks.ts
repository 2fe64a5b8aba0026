/** A page of the application and the name under which menus offer it. */
export type NavigationLink = readonly [page: string, label: string];

type Needs = Readonly<Record<string, readonly string[]>>;

/** Each administration page with the operations without which it would stand empty. */
export const adminPages: readonly (readonly [page: string, label: string, needs: Needs])[] = [
  ['AdminDashboard', 'Amministrazione', {}],
  ['MarketIntelligence', 'Market Intelligence', { marketService: ['getDashboard'] }],
  [
    'ModerazionePost',
    'Moderazione Post',
    {
      postService: ['listPending', 'updateModerationStatus'],
      postWorkflow: ['getPostUrl', 'getCommentUrl'],
    },
  ],
  [
    'ModerazioneRecensioni',
    'Moderazione recensioni',
    { reviewModerationService: ['decideReview'] },
  ],
  ['AdminAccountReset', 'Azzera account', { adminAccountResetService: ['prepare', 'confirm'] }],
  ['admin/monitor', 'Monitor', { adminMonitorService: ['getOverview'] }],
  [
    'AdminCompanyVerification',
    'Verifiche aziende',
    { companyVerificationService: ['manageVerification'] },
  ],
  ['AdminCnelImport', 'Archivio CNEL', { ccnlAdminService: ['getStatus'] }],
];

/** The administration pages that these services can fill; none for anybody but administrators. */
export function adminMenuLinks(
  user: { role?: string | null } | null,
  services: object,
): NavigationLink[] {
  if (user?.role !== 'admin') return [];
  const members = services as Readonly<Record<string, Readonly<Record<string, unknown>> | null>>;
  const served = (needs: Needs) =>
    Object.entries(needs).every(([member, operations]) =>
      operations.every((operation) => typeof members[member]?.[operation] === 'function'),
    );
  return adminPages.filter(([, , needs]) => served(needs)).map(([page, label]) => [page, label]);
}
