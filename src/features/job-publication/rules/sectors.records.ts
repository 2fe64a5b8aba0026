/*
 * Lists the sectors of work in a fixed order, each built by one helper from compact strings. The
 * helper splits the aliases and specialties and derives the ids of the specialties with
 * `foldText`, while the ids of the sectors are written by hand. The result is plain data, built
 * once when the module loads. Other rules depend on it by id: the skill suggestions use the same
 * ids as keys, so an id changed here loses its own list there and falls back to the generic one.
 */
import { foldText } from './values.records.ts';

/** A sector of work. Its `id` is what announcements store and searches send. */
export interface JobCategory {
  /**
   * Written by hand and not derived from a label, so a label can be reworded without touching what
   * is stored. "Tech", for instance, belongs to `tecnologia_informatica`.
   */
  readonly id: string;
  /**
   * The short name. It must lead back to its own sector when it is looked up, which the tests
   * check for every row, so it must not be a word that an earlier sector claims.
   */
  readonly label: string;
  /**
   * The long name, held to the same lookup test as the short one. The two may be equal, as for
   * "Space economy".
   */
  readonly fullLabel: string;
  /**
   * A hex colour with its hash. Sectors may share one, as logistics and gaming share #8b5cf6, so a
   * colour cannot identify a sector.
   */
  readonly accentColor: string;
  /**
   * Kept as written, with accents and punctuation, in the order of the row. An alias may stand
   * under two sectors: "compliance" is in both `legale_giuridico` and `etica_regolamentazione`,
   * and the order of the table gives it to the former.
   */
  readonly aliases: readonly string[];
  /**
   * Each id follows from its label, so rewording a label also changes the id. "Hostess / Steward"
   * becomes `hostess_steward`, because a run of spaces and punctuation counts as one gap. Empty
   * for `altro`.
   */
  readonly specialties: readonly { id: string; label: string }[];
}

/**
 * The first four values are all strings told apart by position alone, so the type check does not
 * notice two that are swapped. Lists are split at a comma followed by one space: without the space
 * two names would stay one, and no name may contain that pair itself. Splitting an empty text
 * gives one empty name, not none, hence the test on `specialties`; without it `altro` would get a
 * specialty with an empty id and label. The aliases have no such test, so every row must name at
 * least one.
 */
const sector = (
  [id, label, fullLabel, accentColor]: readonly [string, string, string, string],
  aliases: string,
  specialties: string,
): JobCategory => ({
  id,
  label,
  fullLabel,
  accentColor,
  aliases: aliases.split(', '),
  specialties: specialties
    ? specialties.split(', ').map((name) => ({ id: foldText(name, '_'), label: name }))
    : [],
});

/** Every list of options keeps this order, and of two sectors that match a text the earlier wins. */
export const jobCategories: readonly JobCategory[] = [
  sector(
    ['tecnologia_informatica', 'Tech', 'Tecnologia e informatica', '#0ea5e9'],
    'sviluppo, informatica, software, developer, it, tech',
    'Sviluppatore web, Sviluppatore app, Tecnico IT, Cybersecurity',
  ),
  sector(
    ['arte_media_creativita', 'Creatività', 'Arte, media e creatività', '#ec4899'],
    'design, grafica, media, creator, creatività',
    'Grafico, Videomaker, Fotografo, Content creator',
  ),
  sector(
    ['influencer', 'Influencer', 'Influencer e creator economy', '#f472b6'],
    'influencer, influancer, creator, ugc, brand ambassador, tiktoker, instagrammer',
    'Influencer, UGC creator, Brand ambassador, Creator digitale',
  ),
  sector(
    ['ux_ui', 'UX/UI', 'UX / esperienza utente', '#38bdf8'],
    'ux, ui, ux/ui, esperienza utente, product design, design prodotto',
    'UX/UI Designer, Product designer, UX researcher, Interaction designer',
  ),
  sector(
    ['ristorazione', 'Ristorazione', 'Ristorazione e cucina', '#f97316'],
    'cucina, bar, food, ristorazione',
    'Cameriere, Cuoco, Barista, Pizzaiolo, Lavapiatti',
  ),
  sector(
    ['edilizia', 'Edilizia', 'Edilizia e manutenzione', '#eab308'],
    'muratura, cantiere, casa, impianti, edilizia',
    'Muratore, Idraulico, Elettricista, Imbianchino, Piastrellista, Cartongessista',
  ),
  sector(
    ['pulizie', 'Pulizie', 'Pulizie e facility', '#10b981'],
    'facility, cleaning, pulizie, sanificazione',
    'Addetto pulizie, Sanificazione, Housekeeping',
  ),
  sector(
    ['trasporti_logistica', 'Logistica', 'Trasporti e logistica', '#8b5cf6'],
    'logistica, trasporti, magazzino, delivery, autista',
    'Magazziniere, Autista, Corriere, Picker',
  ),
  sector(
    ['eventi', 'Eventi', 'Eventi e promozione', '#f43f5e'],
    'eventi, promoter, hostess, steward, allestimento',
    'Promoter, Hostess / Steward, Event manager, Allestitore',
  ),
  sector(
    ['hospitality', 'Hospitality', 'Hotel e accoglienza', '#06b6d4'],
    'hotel, accoglienza, turismo, hospitality, reception',
    'Receptionist, Portiere notturno, Housekeeping hotel',
  ),
  sector(
    ['commercio_vendite', 'Vendite', 'Commercio e vendite', '#22c55e'],
    'vendite, retail, commesso, sales, commercio',
    'Commesso, Sales account, Cassiere',
  ),
  sector(
    ['marketing_comunicazione', 'Marketing', 'Marketing e comunicazione', '#a855f7'],
    'marketing, social, comunicazione, adv, copywriting',
    'Social media manager, Copywriter, ADV specialist',
  ),
  sector(
    ['economia_finanza', 'Economia', 'Economia e finanza', '#f59e0b'],
    'finanza, contabilità, amministrazione, economia',
    'Contabile, Amministrativo, Consulente finanziario',
  ),
  sector(
    ['sanita_medicina', 'Sanità', 'Sanità e medicina', '#ef4444'],
    'sanità, medicina, assistenza, healthcare',
    'OSS, Infermiere, Assistente domiciliare',
  ),
  sector(
    ['istruzione_formazione', 'Formazione', 'Istruzione e formazione', '#6366f1'],
    'formazione, scuola, lezioni, istruzione, tutor',
    'Formatore, Tutor, Insegnante privato',
  ),
  sector(
    ['ingegneria_industria', 'Industria', 'Ingegneria e industria', '#64748b'],
    'industria, ingegneria, produzione, operaio, tecnico',
    'Operaio specializzato, Manutentore, Tecnico produzione',
  ),
  sector(
    ['legale_giuridico', 'Legale', 'Legale e giuridico', '#475569'],
    'legale, giuridico, avvocato, compliance',
    'Assistente legale, Consulente legale',
  ),
  sector(
    ['economia_circolare', 'Sostenibilità', 'Sostenibilità ed economia circolare', '#14b8a6'],
    'sostenibilità, ambiente, green, circolare',
    'Consulente sostenibilità, Tecnico ambientale',
  ),
  sector(
    ['bio_tecnologie', 'Bio-tech', 'Biotecnologie', '#84cc16'],
    'biotech, laboratorio, biotecnologie',
    'Tecnico laboratorio, Biologo',
  ),
  sector(
    ['industria_videogiochi', 'Gaming', 'Industria videogiochi', '#8b5cf6'],
    'gaming, videogiochi, game dev',
    'Game designer, Game developer',
  ),
  sector(
    ['archeologia_patrimonio', 'Cultura', 'Cultura e patrimonio', '#a16207'],
    'cultura, patrimonio, musei, archeologia',
    'Guida turistica, Operatore museale',
  ),
  sector(
    ['space_economy', 'Space economy', 'Space economy', '#2563eb'],
    'spazio, aerospazio, space',
    'Tecnico aerospaziale',
  ),
  sector(
    ['intelligence_geopolitica', 'Geopolitica', 'Intelligence e geopolitica', '#334155'],
    'geopolitica, intelligence, analisi',
    'Analista geopolitico',
  ),
  sector(
    ['etica_regolamentazione', 'Etica tech', 'Etica e regolamentazione', '#0f766e'],
    'etica, regolamentazione, compliance, policy',
    'Compliance specialist',
  ),
  sector(
    ['robotica', 'Robotica', 'Robotica e automazione', '#0284c7'],
    'robotica, robot, automazione, cobot, meccatronica',
    'Tecnico robotica, Ingegnere automazione, Programmatore robot',
  ),
  sector(
    ['blockchain', 'Blockchain', 'Blockchain e Web3', '#7c3aed'],
    'blockchain, web3, crypto, smart contract, defi',
    'Blockchain developer, Smart contract developer, Web3 specialist',
  ),
  sector(
    ['intelligenza_artificiale', 'AI', 'Intelligenza Artificiale', '#2563eb'],
    'intelligenza artificiale, ai, ia, machine learning, llm, generative ai',
    'AI specialist, Machine learning engineer, Prompt engineer',
  ),
  sector(
    ['droni', 'Droni', 'Droni e sistemi UAV', '#0891b2'],
    'droni, drone, uav, pilotaggio drone, riprese aeree',
    'Pilota drone, Operatore UAV, Fotogrammetria drone',
  ),
  sector(
    ['green_energy', 'Green Energy', 'Green Energy e rinnovabili', '#16a34a'],
    'green energy, energia verde, rinnovabili, fotovoltaico, eolico, energia solare',
    'Tecnico fotovoltaico, Energy manager, Consulente energie rinnovabili',
  ),
  sector(['altro', 'Altro', 'Altro settore', '#64748b'], 'altro, generico', ''),
];
