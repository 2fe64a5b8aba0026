import { openSection } from '../company-management/sectionsSteps.ts';
import { type Page, type Person, press } from '../harness/index.ts';
import { openTool } from '../worker-editor/ownProfile.ts';

/** Something that people do and that must happen once, whatever becomes of its reply. */
export interface Command {
  as: Person;
  company?: string;
  path: string;
  /** Comes as far as the button that sends, with everything filled in. */
  prepare(page: Page): Promise<unknown>;
  /** The button that sends. */
  send: string;
  procedure: string;
  /** Text that only this action of the procedure holds. */
  only?: string;
  /** The button beside an unknown outcome, which finds out how the command has ended. */
  verify: string;
  /** It is sent again by `verify`, also on return. The record tells of a command without an id. */
  hasId?: true;
  /** Counts what the command leaves in the database. */
  made: string;
  /** What a second tab makes that sends the same: 1, unless it is a wish of its own. */
  madeByTwoTabs?: number;
}

const company = 'Ferrero Legno';
const management = {
  company,
  path: '/GestioneAzienda',
  only: '"create"',
  verify: 'Aggiorna elenco',
};

/** A new feature's command joins with one entry. */
export const commands: Record<string, Command> = {
  'a change of the own profile': {
    as: 'sara',
    path: '/ProfiloLavoratore',
    async prepare(page) {
      await openTool(page, 'Modifica');
      await page.getByLabel('Presentazione professionale').fill('Impasto e inforno.');
    },
    send: 'Salva e chiudi',
    procedure: 'update_worker_profile_core',
    verify: 'Aggiorna profilo',
    made: `SELECT 1 FROM worker_profile WHERE bio = 'Impasto e inforno.'`,
  },
  'a change of the company': {
    as: 'giulia',
    company,
    path: '/GestioneAzienda',
    async prepare(page) {
      await page.getByLabel('Modifica', { exact: true }).click();
      await page.getByLabel('Nome Azienda').fill('Ferrero Arredi');
    },
    send: 'Salva e chiudi',
    procedure: 'update_company_profile',
    verify: 'Aggiorna profilo',
    made: `SELECT 1 FROM company WHERE name = 'Ferrero Arredi'`,
  },
  'a new project': {
    ...management,
    as: 'marco',
    async prepare(page) {
      await openSection(page, 'Progetti', 'Progetti pubblici');
      await press(page, 'Aggiungi progetto');
      await page.getByLabel('Nome progetto').fill('Banco da lavoro');
    },
    send: 'Salva progetto',
    procedure: 'manage_company_projects',
    made: `SELECT 1 FROM company_project WHERE title = 'Banco da lavoro'`,
    madeByTwoTabs: 2,
  },
  'a piece of news': {
    as: 'admin',
    path: '/News',
    async prepare(page) {
      await press(page, 'Pubblica una notizia');
      const field = (name: string) => page.getByRole('textbox', { name });
      await field('Titolo').fill('Vendemmia, turni più corti');
      await field('Link HTTPS alla fonte').fill('https://www.example.org/vendemmia');
      await field('Nome della fonte').fill('Il Corriere dei Campi');
      await field('Riassunto').fill('Si comincia all’alba.');
      await page.getByLabel('Data e ora della notizia').fill('2026-03-01T10:00');
      await page.getByRole('checkbox').check();
    },
    send: 'Pubblica per tutti gli utenti',
    procedure: 'manage_news',
    only: '"publish"',
    verify: 'Verifica lo stesso tentativo',
    hasId: true,
    made: `SELECT 1 FROM news_article WHERE source = 'Il Corriere dei Campi'`,
    madeByTwoTabs: 2,
  },
  'a request for a reference': {
    as: 'sara',
    path: '/ReferenzeProfessionali',
    async prepare(page) {
      await press(page, 'Chiedi una referenza');
      await page.getByRole('radio', { name: /Marco Bellandi/ }).check();
      await page.getByLabel('Messaggio della richiesta').fill('Due righe sulla festa?');
    },
    send: 'Invia richiesta',
    procedure: 'manage_professional_reference',
    verify: 'Aggiorna referenze',
    made: `SELECT 1 FROM proof_reference WHERE request_message = 'Due righe sulla festa?'`,
  },
  'an endorsement': {
    as: 'marco',
    path: '/@saraconti',
    async prepare(page) {
      await press(page, 'Conferma competenze');
      await page.getByLabel('Osservazione sulla competenza').fill('Registri sempre in ordine.');
    },
    send: 'Invia conferma',
    procedure: 'manage_skill_endorsements',
    only: '"create"',
    verify: 'Aggiorna conferme',
    made: `SELECT 1 FROM proof_endorsement WHERE comment = 'Registri sempre in ordine.'`,
  },
  'a comment': {
    as: 'marco',
    path: '/Home',
    async prepare(page) {
      await page
        .getByRole('button', { name: /^Apri commenti/ })
        .first()
        .click();
      await page.getByRole('textbox', { name: 'Scrivi un commento' }).fill('Ci passo domani.');
    },
    send: 'Invia commento',
    procedure: 'manage_post_comment',
    only: '"create"',
    verify: 'Invia commento',
    made: `SELECT 1 FROM post_comment WHERE content = 'Ci passo domani.'`,
    madeByTwoTabs: 2,
  },
  'a stored CV': {
    as: 'sara',
    path: '/ProfiloLavoratore',
    async prepare(page) {
      await page.getByRole('button', { name: 'CV', exact: true }).click();
      await page.getByLabel('Nome versione').fill('Per il forno');
    },
    send: 'Genera e salva',
    procedure: 'worker-cv',
    only: 'Per il forno',
    verify: 'Genera e salva',
    made: `SELECT 1 FROM career_cv WHERE title = 'Per il forno'`,
    madeByTwoTabs: 2,
  },
};
