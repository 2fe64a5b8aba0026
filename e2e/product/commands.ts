/*
 * Holds a table of things a person can do in the product that must take effect once, with what a
 * test needs to carry each one out and judge it. An entry says who acts and at which address,
 * brings the page to the point of sending, and names the button and the procedure behind it.
 * Further buttons and flags tell how an unknown outcome is settled and what happens on return or
 * offline. At the end a query yields one row for each effect in the database, so the number of
 * rows is the verdict. Words typed in `prepare` often come back in that query and must change with
 * it.
 */
import { openSection } from '../company-management/sectionsSteps.ts';
import { chooseAudience, postText } from '../composer/steps.ts';
import { pickMedia } from '../creator/storySteps.ts';
import { reelCard } from '../ephemeral/steps.ts';
import { expect, type Locator, type Page, type Person, press } from '../harness/index.ts';
import { writeFlashJob } from '../job-publication/steps.ts';
import { openTool } from '../worker-editor/ownProfile.ts';

/** Something that people do and that must happen once, whatever becomes of its reply. */
export interface Command {
  as: Person;
  /**
   * Every entry that opens `/GestioneAzienda` names a company here; the others leave it out.
   */
  company?: string;
  /**
   * May carry a query, as in `/Impostazioni?group=data`, so it is an address and not a bare
   * pathname.
   */
  path: string;
  /** Comes as far as the button that sends, with everything filled in. */
  prepare(page: Page): Promise<unknown>;
  /** The button that sends. */
  send: string;
  /** The button that sends once it is known that nothing arrived, if that is another. */
  again?: string;
  /**
   * Not a key: `update_company_profile` stands in two entries. One procedure can also serve
   * several actions, told apart by a word in what is sent, and `only` is there for that.
   */
  procedure: string;
  /** Text that only this action of the procedure holds. */
  only?: string;
  /** The button beside an unknown outcome, which finds out how the command has ended. */
  verify: string;
  /** It is sent again by `verify`, also on return. The record tells of a command without an id. */
  hasId?: true;
  /** The page asks on return if it was kept while hidden, and knows by itself if it was opened anew. */
  mayAsk?: true;
  /**
   * Given offline, it is kept and can be sent again, as people expect of it. Also for the answer to a
   * question, which is gone after the press.
   */
  mayWait?: true;
  /** Comes back to where it was given, if the address alone does not lead there. */
  find?(page: Page): Promise<unknown>;
  /** Counts what the command leaves in the database. */
  made: string;
  /** What a second tab makes that sends the same: 1, unless it is a wish of its own. */
  madeByTwoTabs?: number;
}

/**
 * The query for a new member of the team spells this name out once more, so both have to change
 * together.
 */
const company = 'Ferrero Legno';
/**
 * Spread first in an entry, so that whatever the entry sets itself wins: the one for a team member
 * replaces `only` and `verify`, while project and need keep them. The inner quotes belong to the
 * text: `"create"` is not found in `"created"`.
 */
const management = {
  company,
  path: '/GestioneAzienda',
  only: '"create"',
  verify: 'Aggiorna elenco',
};

/** What was sent before takes its own words out of the field, once it is confirmed. */
async function fillEmptied(field: Locator, text: string): Promise<void> {
  // `fill` replaces whatever stands in the field, so it would not wait by itself. If the earlier
  // text were still waiting for its confirmation, the late clearing could take the new words away
  // with it.
  await expect(field).toHaveValue('');
  await field.fill(text);
}

/**
 * Used twice by the entry for a message: as the first step of `prepare` and as `find`, because
 * `/Messaggi` alone does not say which conversation was open.
 */
const openChatWithMarco = (page: Page) =>
  page.getByRole('button', { name: 'Apri conversazione con Marco Bellandi' }).click();

/** A new feature's command joins with one entry. */
export const commands: Record<string, Command> = {
  'a change of the own profile': {
    as: 'sara',
    path: '/ProfiloLavoratore',
    // The sentence is a marker: `made` looks for exactly these words. They must not occur in the
    // data a test starts with, or the count would be wrong before anything is sent.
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
      // Exact, because a label otherwise matches as a part of a longer one, and the same page also
      // has 'Modifica link e social'. Two matches would make the click fail.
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
    // Two tabs that send this leave two projects with the same title, as each is a wish of its
    // own; hence the 2 below. Where a name or a biography is changed, the second tab only writes
    // the same value again, and the count stays at the default of 1.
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
  'a need': {
    ...management,
    as: 'marco',
    // The title is looked for by its role, so that only a text field can match and not some other
    // element labelled with the word.
    async prepare(page) {
      await openSection(page, 'Ricerche', 'Ricerche pubbliche');
      await press(page, 'Aggiungi ricerca');
      await page.getByLabel('Percorso della ricerca').selectOption('career');
      await page.getByRole('textbox', { name: 'Titolo' }).fill('Tornitore');
    },
    send: 'Salva ricerca',
    procedure: 'manage_company_needs',
    made: `SELECT 1 FROM company_need WHERE title = 'Tornitore'`,
    madeByTwoTabs: 2,
  },
  'a new member of the team': {
    ...management,
    as: 'giulia',
    // Searches by the beginning of a handle and then picks the result by full name; the pattern
    // leaves room for more text in the button. The query ties person and company together, so this
    // person's place in another company, or another member of this one, does not count.
    async prepare(page) {
      await openSection(page, 'Team', 'Team azienda');
      await page.getByLabel('Cerca membri').fill('@sarac');
      await page.getByRole('button', { name: /Sara Conti/ }).click();
    },
    send: 'Aggiungi al team',
    procedure: 'manage_company_members',
    only: '"add"',
    verify: 'Aggiorna team',
    made: `SELECT 1 FROM company_member JOIN worker USING (account_id)
      JOIN company ON company.id = company_id
      WHERE full_name = 'Sara Conti' AND name = 'Ferrero Legno'`,
  },
  'a piece of news': {
    as: 'admin',
    path: '/News',
    async prepare(page) {
      await press(page, 'Pubblica una notizia');
      // The role keeps the lookup to text fields; the date further down is no textbox and is
      // therefore found by its label.
      const field = (name: string) => page.getByRole('textbox', { name });
      await field('Titolo').fill('Vendemmia, turni più corti');
      await field('Link HTTPS alla fonte').fill('https://www.example.org/vendemmia');
      await field('Nome della fonte').fill('Il Corriere dei Campi');
      await field('Riassunto').fill('Si comincia all’alba.');
      // Written as a `datetime-local` input takes it, without seconds or zone; `fill` refuses a
      // value in another form.
      await page.getByLabel('Data e ora della notizia').fill('2026-03-01T10:00');
      // Found without a name, so the form may have just one checkbox: with a second one the
      // locator would be ambiguous and the step would fail.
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
    // The pattern allows the radio's name to hold more than the person's name. The request is
    // counted by its message alone, whoever it was addressed to, so the message has to be unlike
    // those already stored.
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
    // The address is the profile of the person being endorsed, while `as` is the one who endorses;
    // the two must differ for this to make sense.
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
      // Whichever post comes first will do, because the query finds the comment by its words and
      // not by its post.
      await page
        .getByRole('button', { name: /^Apri commenti/ })
        .first()
        .click();
      // The same field serves one comment after another, so when this runs a second time the first
      // text may still be in it. `send` and `verify` are one button here: an unknown outcome is
      // settled by pressing it again.
      await fillEmptied(
        page.getByRole('textbox', { name: 'Scrivi un commento' }),
        'Ci passo domani.',
      );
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
    // The name of the version does double duty: it is the text by which the call is recognised in
    // `only`, and the title that the query counts.
    async prepare(page) {
      await press(page, 'CV');
      await page.getByLabel('Nome versione').fill('Per il forno');
    },
    send: 'Genera e salva',
    procedure: 'worker-cv',
    only: 'Per il forno',
    verify: 'Genera e salva',
    // The profile's address does not lead to the CV, so coming back takes the press with which
    // `prepare` begins. The name is not typed again.
    find: (page) => press(page, 'CV'),
    made: `SELECT 1 FROM career_cv WHERE title = 'Per il forno'`,
    madeByTwoTabs: 2,
  },
  'a saved job': {
    as: 'irina',
    path: '/Lavoro',
    async prepare(page) {
      await press(page, 'Apri annuncio Falegname per arredi su misura');
      // There is nothing to fill in, so being ready means that the button can be pressed. The
      // query asks for `saved_at` as well, because an activity row for this job without that time
      // is not a saved job.
      await expect(page.getByRole('button', { name: 'Salva annuncio' })).toBeEnabled();
    },
    send: 'Salva annuncio',
    procedure: 'manage_job_activity',
    verify: 'Riprova modifica',
    hasId: true,
    made: `SELECT 1 FROM job_activity JOIN worker ON worker.id = context_id
      JOIN job_request ON job_request.id = job_id
      WHERE full_name = 'Irina Popescu' AND saved_at NOTNULL AND title LIKE 'Falegname%'`,
  },
  'a saved search': {
    as: 'irina',
    path: '/Esplora',
    // Without `madeByTwoTabs`, a second tab that sends the same name must leave one saved search,
    // whereas the stored CV may exist twice under one title.
    async prepare(page) {
      await press(page, 'Salva i filtri correnti');
      await page.getByLabel('Nome ricerca').fill('Legno');
    },
    send: 'Salva ricerca',
    procedure: 'manage_saved_searches',
    only: '"create"',
    verify: 'Riprova lo stesso comando',
    hasId: true,
    made: `SELECT 1 FROM job_saved_search WHERE name = 'Legno'`,
  },
  'a connection request': {
    as: 'sara',
    path: '/Network',
    async prepare(page) {
      await page.getByText('Trovare nuovi collegamenti').click();
      await page.getByLabel('Cerca profili pubblici').fill('Luca Gattuso');
      await press(page, 'Cerca profili');
      // The results come some time after the search is pressed, and the button that sends is one
      // of them. Its name contains the person's, so search text, button and query all have to
      // speak of the same one.
      await expect(page.getByRole('button', { name: 'Collega Luca Gattuso' })).toBeVisible();
    },
    send: 'Collega Luca Gattuso',
    procedure: 'manage_network_command',
    verify: 'Riprova la stessa operazione',
    made: `SELECT 1 FROM network_connection JOIN worker ON worker.id = asked_id
      WHERE full_name = 'Luca Gattuso' AND status = 'pending'`,
  },
  'an interest in a suggested job': {
    as: 'luca',
    path: '/SmartMatches',
    // Opening the suggestion is enough to reach the button. The query asks for
    // `worker_interested`, so a match that this person has not yet answered is not counted.
    prepare: (page) => press(page, 'Apri suggerimento: Aiuto montatore per lo stand in fiera'),
    send: 'Esprimi interesse',
    procedure: 'manage_instant_matches',
    only: '"interest"',
    verify: 'Rileggi suggerimento',
    made: `SELECT 1 FROM radar_match JOIN worker ON worker.id = worker_id
      WHERE worker_interested AND full_name = 'Luca Gattuso'`,
  },
  'a request to a company': {
    as: 'sara',
    path: '/@ferrerolegno',
    // The one entry with `again`: once it is known that nothing arrived, the page offers 'Riprova
    // invio' instead of 'Invia richiesta'. 'Verifica invio' is for the other case, in which nobody
    // knows yet.
    async prepare(page) {
      await press(page, 'Candidatura spontanea');
      await page.getByLabel('Messaggio della richiesta').fill('Mi presento.');
    },
    send: 'Invia richiesta',
    again: 'Riprova invio',
    procedure: 'manage_company_inbound_requests',
    only: '"create"',
    verify: 'Verifica invio',
    made: `SELECT 1 FROM company_request WHERE message = 'Mi presento.'`,
    madeByTwoTabs: 2,
  },
  'a request about one’s own data': {
    as: 'sara',
    path: '/Impostazioni?group=data',
    // The query in the address already leads to the button, so waiting until it is enabled is the
    // whole preparation.
    prepare: (page) =>
      expect(page.getByRole('button', { name: 'Richiedi copia dei dati' })).toBeEnabled(),
    send: 'Richiedi copia dei dati',
    procedure: 'manage_privacy_subject_request',
    only: '"request"',
    verify: 'Richiedi copia dei dati',
    made: `SELECT 1 FROM privacy_request WHERE request_type = 'export'`,
  },
  'a moderator’s decision on a post': {
    as: 'admin',
    path: '/ModerazionePost',
    // The query has no condition and counts every row of `admin_decision`. It therefore relies on
    // a database in which nothing has been decided yet, and on one decision leaving exactly one
    // row.
    async prepare(page) {
      await page.getByRole('button', { name: 'Approva', exact: true }).first().click();
      await page.getByLabel('Motivo della decisione').selectOption('Rispetta le regole');
    },
    send: 'Conferma decisione',
    procedure: 'manage_post_moderation',
    verify: 'Riprova la stessa decisione',
    made: 'SELECT 1 FROM admin_decision',
  },
  'a moderator’s decision on a review': {
    as: 'admin',
    path: '/ModerazioneRecensioni',
    // Opening the first review brings the button that sends. As with the decision on a post, all
    // rows of `admin_decision` are counted, so no other decision may come before this one in the
    // same database.
    prepare: (page) => page.getByRole('button', { name: 'Leggi e controlla' }).first().click(),
    send: 'Approva recensione',
    procedure: 'manage_profile_review_moderation',
    verify: 'Verifica lo stesso invio',
    hasId: true,
    made: 'SELECT 1 FROM admin_decision',
  },
  'a decision on the market': {
    as: 'admin',
    path: '/MarketIntelligence',
    // The one entry with `mayAsk`. It counts every simulation whose status is `rejected`, so none
    // may have that status at the start.
    async prepare(page) {
      await press(page, 'Revisiona e rifiuta');
      await page.getByLabel('Ho verificato i dati').check();
    },
    send: 'Conferma la scelta',
    procedure: 'manage_market_intelligence',
    verify: 'Verifica la stessa richiesta',
    mayAsk: true,
    made: `SELECT 1 FROM market_simulation WHERE status = 'rejected'`,
  },
  'a change of the company’s links': {
    as: 'giulia',
    company,
    path: '/GestioneAzienda',
    // Shares its procedure with the change of the company's name, but sends from another dialog.
    // The query searches within `social_links`, since the column may hold other links beside this
    // one.
    async prepare(page) {
      await press(page, 'Modifica link e social');
      await page.getByLabel('TikTok').fill('https://www.tiktok.com/@ferrerolegno');
    },
    send: 'Salva',
    procedure: 'update_company_profile',
    verify: 'Aggiorna profilo',
    made: `SELECT 1 FROM company WHERE social_links LIKE '%tiktok.com/@ferrerolegno%'`,
  },
  'a source for a skill': {
    as: 'sara',
    path: '/ProfiloLavoratore',
    async prepare(page) {
      // Exact, because names otherwise match in part and without regard to case: 'Aggiorna prove',
      // the `verify` button of this entry, contains the word too.
      await page.getByRole('button', { name: 'Prove', exact: true }).click();
      await page.getByLabel('Nota privata nuovo collegamento').fill('Da mostrare.');
    },
    send: 'Salva nuovo collegamento',
    procedure: 'manage_skill_evidence',
    only: '"link"',
    verify: 'Aggiorna prove',
    made: `SELECT 1 FROM proof_evidence WHERE owner_note = 'Da mostrare.'`,
  },
  'an application': {
    as: 'irina',
    path: '/Esplora',
    async prepare(page) {
      // The button 'Dettagli' is looked for inside the card of this one job, as other cards may
      // have a button of the same name. The message field is then looked for on the whole page.
      const job = page.getByRole('article', { name: 'Camerieri per un ricevimento' });
      await job.getByRole('button', { name: 'Dettagli' }).click();
      await page.getByLabel('Messaggio facoltativo').fill('Porto il grembiule.');
    },
    send: 'Invia candidatura',
    procedure: 'manage_job_applications',
    only: '"apply"',
    verify: 'Verifica lo stesso invio',
    made: `SELECT 1 FROM job_application WHERE message = 'Porto il grembiule.'`,
  },
  'a published job': {
    as: 'irina',
    path: '/NuovaRichiesta',
    // The title handed over is the one the query counts, so the two literals have to stay the
    // same.
    prepare: (page) => writeFlashJob(page, 'Cena in terrazza'),
    send: 'Pubblica annuncio',
    procedure: 'create_job_request',
    verify: 'Riprova lo stesso invio',
    hasId: true,
    made: `SELECT 1 FROM job_request WHERE title = 'Cena in terrazza'`,
    madeByTwoTabs: 2,
  },
  'a post': {
    as: 'giulia',
    path: '/Home',
    // `hasId` and the 2 below do not contradict each other: sending again from one tab must still
    // leave one post, while a second tab writes a post of its own.
    async prepare(page) {
      await postText(page).fill('Si assume un falegname.');
      await chooseAudience(page, 'Tutti');
    },
    send: 'Pubblica',
    procedure: 'manage_post',
    only: '"create"',
    verify: 'Riprova',
    hasId: true,
    made: `SELECT 1 FROM post WHERE content = 'Si assume un falegname.'`,
    madeByTwoTabs: 2,
  },
  'a message': {
    as: 'giulia',
    path: '/Messaggi',
    async prepare(page) {
      await openChatWithMarco(page);
      // Exact, since 'Messaggio' is also part of 'Invia messaggio', the name of the button that
      // sends. This is the one entry with `mayWait`, so a message given offline stays and can be
      // sent later.
      await fillEmptied(page.getByLabel('Messaggio', { exact: true }), 'Passo alle tre.');
    },
    send: 'Invia messaggio',
    procedure: 'manage_chat_messages',
    only: '"send"',
    verify: 'Riprova invio',
    mayWait: true,
    find: openChatWithMarco,
    made: `SELECT 1 FROM chat_message WHERE content = 'Passo alle tre.'`,
    madeByTwoTabs: 2,
  },
  'a story': {
    as: 'giulia',
    path: '/CreaStory',
    // The caption can be written only after the medium is chosen and 'Avanti' pressed. The query
    // asks for the state too, so a story that is stored but not published does not count.
    async prepare(page) {
      await pickMedia(page, 'pane.webp');
      await press(page, 'Avanti');
      await page.getByLabel('Didascalia').fill('Pane di segale');
    },
    send: 'Pubblica',
    procedure: 'manage_ephemeral_content',
    only: '"publish"',
    verify: 'Riprova',
    made: `SELECT 1 FROM ephemeral_content
      WHERE caption = 'Pane di segale' AND state = 'published'`,
    madeByTwoTabs: 2,
  },
  'a comment on a Reel': {
    as: 'marco',
    path: '/Home',
    // Opens the Reel first, because its comments are not those of a post: the button has the same
    // name, but procedure and table are others.
    async prepare(page) {
      await reelCard(page, /Dalla tavola grezza/).click();
      await press(page, 'Apri commenti');
      await fillEmptied(page.getByPlaceholder('Scrivi un commento...'), 'Che pialla usi?');
    },
    send: 'Invia commento',
    procedure: 'manage_ephemeral_comment',
    verify: 'Invia commento',
    made: `SELECT 1 FROM ephemeral_comment WHERE text = 'Che pialla usi?'`,
    madeByTwoTabs: 2,
  },
  'an event in the agenda': {
    as: 'sara',
    path: '/DisponibilitaLavoratore',
    // The title is searched for within the text of `details`, so no other event may mention this
    // word.
    async prepare(page) {
      await press(page, 'Nuovo evento');
      await page.getByLabel('Titolo').fill('Rilievo');
    },
    send: 'Salva evento',
    procedure: 'manage_context_agenda',
    verify: 'Riprova lo stesso salvataggio',
    hasId: true,
    made: `SELECT 1 FROM agenda_event WHERE details LIKE '%Rilievo%'`,
    madeByTwoTabs: 2,
  },
  'a declaration on an agreement': {
    as: 'luca',
    path: '/Accordi',
    // The query counts only what was declared in the role of worker, so a declaration by the other
    // side changes nothing. The agreement must begin without one from this person.
    async prepare(page) {
      await page.getByRole('button', { name: 'Fotografo per il nuovo catalogo' }).click();
      await press(page, 'Conferma i termini');
    },
    send: 'Conferma dichiarazione',
    procedure: 'manage_work_agreements',
    verify: 'Verifica lo stesso invio',
    hasId: true,
    made: `SELECT 1 FROM work_agreement_event JOIN work_agreement ON id = agreement_id
      WHERE title LIKE 'Fotografo%' AND role = 'worker'`,
  },
};
