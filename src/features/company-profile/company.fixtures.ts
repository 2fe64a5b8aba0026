/**
 * Sample data for a company's profile: a published reality card, one agreement, and a bare and a
 * full projection. The full one spreads the bare one and then replaces `capabilities` and
 * `sectionAccess` whole, since a spread does not merge nested objects.
 */
export const realityCard = {
  visibility: 'public',
  work_modes: ['onsite', 'in barca'],
  contract_types: [],
  schedule_models: [],
  hiring_stages: [],
  interview_formats: [],
  growth_support: [],
  benefits: [],
  work_values: [],
  compensation_transparency: 'always_range',
  candidate_commitments: {},
  publication_status: 'published',
  record_version: 1,
  attested_at: '2026-03-05T10:00:00Z',
  published_at: '2026-03-05T10:00:00Z',
};

/**
 * It has no cnel_code, so showsLevels is false for it although it is primary.
 */
export const agreement = {
  company_id: 'c1',
  company_collective_agreement_id: 'l1',
  collective_agreement_id: 'a1',
  is_primary: true,
  company_declaration_status: 'declared',
  levels: [],
};

export const bareProjection = {
  ok: true,
  publicView: true,
  isOwner: false,
  ownerResolved: true,
  company: { id: 'c1', name: 'Legno', alias: 'legno' },
  capabilities: { profile: true },
  permissions: {
    role: null,
    can_edit_profile: false,
    can_manage_identity: false,
    can_manage_privacy: false,
    can_manage_members: false,
    can_view_internal: false,
  },
  sectionAccess: {},
  publicData: { projects: [], needs: [] },
};

/**
 * The summary is written by hand and must follow the list: one agreement, still `declared`, makes
 * 1 and 0. The agreement and the card are shared by reference, so changing them through here
 * changes the constants above.
 */
export const projection = {
  ...bareProjection,
  capabilities: { profile: true, collective_agreements: true, reality: true },
  sectionAccess: { reality_card: true },
  collective_agreements: [agreement],
  collectiveAgreementSummary: { configured_count: 1, verified_count: 0, has_active: true },
  reality: {
    available: true,
    status: 'published',
    publication_status: 'published',
    card: realityCard,
  },
};
