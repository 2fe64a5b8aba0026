import type { DemoCompany } from './demoCompany.ts';

/** Shares everything with everybody. */
export const ferrerolegno: DemoCompany = {
  audience: 'public',
  profile: {
    description:
      'Dal 1987 costruiamo librerie, cucine e tavoli in castagno e noce delle valli piemontesi. Disegniamo con il cliente, produciamo in laboratorio a Torino e montiamo con le nostre squadre.',
    culture_description:
      'Siamo in quattordici e ci conosciamo tutti per nome. Il lunedì guardiamo insieme le commesse, il venerdì alle quattro si puliscono le macchine e si chiude.\n\nChi arriva ha un banco suo e un collega di riferimento per sei mesi. Un pezzo sbagliato si rifà senza drammi: conta dirlo subito.',
    industry: 'ingegneria_industria',
    employee_count: '11-50',
    website: 'https://ferrerolegno.example/',
    email: 'bottega@ferrerolegno.example',
    phone: '+39 011 000 0142',
    address: 'Via delle Segherie 14',
    social_links: {
      linkedin: 'https://rete.example/ferrerolegno',
      instagram: 'https://foto.example/ferrerolegno',
    },
    profile_layout: { featured: ['needs'] },
    verification_badge_status: 'active',
    accepts_spontaneous_applications: true,
    accepts_collaboration_proposals: true,
  },
  reality: {
    visibility: 'public',
    work_modes: ['onsite'],
    contract_types: ['permanent', 'apprenticeship', 'internship'],
    schedule_models: ['full_time', 'fixed_hours'],
    hiring_stages: [
      'Telefonata di un quarto d’ora con Marco',
      'Visita al laboratorio',
      'Mezza giornata di prova al banco, pagata',
    ],
    response_target_days: 7,
    interview_formats: ['phone', 'in_person'],
    compensation_transparency: 'always_range',
    overtime_policy: 'paid',
    overtime_details:
      'Capitano nelle settimane di montaggio e si concordano con tre giorni di anticipo.',
    flexibility_policy: 'Si entra tra le 7:30 e le 8:30. Il venerdì si chiude alle 16.',
    growth_support: ['mentoring', 'certifications', 'conferences'],
    benefits: ['Buoni pasto da 8 euro', 'Laboratorio aperto il sabato per i propri lavori'],
    work_values: ['craftsmanship', 'learning', 'stability'],
    candidate_commitments: {
      human_review: true,
      feedback_when_possible: true,
      response_time_commitment: true,
      data_minimization: true,
    },
    accessibility_commitment: 'Laboratorio e uffici sono al piano terra, senza gradini.',
    reality_note:
      'C’è polvere, c’è rumore e d’inverno fa fresco. Protezioni e abiti li forniamo noi.',
  },
  projects: [
    {
      title: 'Biblioteca di Borgo Dora',
      description:
        'Centoventi metri di scaffali in castagno e una sala ragazzi con sedute modulari, da consegnare entro l’estate.',
      status: 'urgent',
      category: 'Arredi pubblici',
      capabilities_needed: ['Disegno tecnico', 'Montaggio'],
    },
    {
      title: 'Una sedia dagli sfridi',
      description:
        'Una piccola serie fatta solo con i ritagli del laboratorio. Siamo al terzo prototipo.',
      status: 'idea',
      category: 'Design',
      capabilities_needed: ['Prototipazione', 'Fotografia di prodotto'],
    },
    { title: 'Secondo capannone', description: 'Sopralluoghi a Settimo.', visibility: 'team' },
  ],
  needs: [
    {
      title: 'Verniciatore per finiture a olio',
      description: 'Cerchiamo chi conosce oli e cere naturali e ha la pazienza della terza mano.',
      categories: ['Falegnameria'],
      capabilities: ['Finiture a olio', 'Levigatura'],
      work_mode: 'onsite',
      opportunity_scope: 'career',
    },
    {
      title: 'Cuoco per la mensa del venerdì',
      description:
        'Un pranzo alla settimana per quindici persone, con quello che offre il mercato.',
      categories: ['Ristorazione'],
      capabilities: ['Cucina di stagione', 'HACCP'],
      work_mode: 'onsite',
      opportunity_scope: 'flash',
    },
    { title: 'Responsabile acquisti', status: 'draft', opportunity_scope: 'career' },
  ],
};
