/**
 * Holds the Italian names of the industries, the company's fields that the hero reads, and the
 * rule for its verified badge. The hero passes an industry's key through the lookup before showing
 * it.
 */
export const industryLabels: Readonly<Record<string, string>> = {
  economia_finanza: 'Economia e Finanza',
  tecnologia_informatica: 'Tecnologia e Informatica',
  sanita_medicina: 'Sanità e Medicina',
  istruzione_formazione: 'Istruzione e Formazione',
  ingegneria_industria: 'Ingegneria e Industria',
  commercio_vendite: 'Commercio e Vendite',
  marketing_comunicazione: 'Marketing e Comunicazione',
  arte_media_creativita: 'Arte, Media e Creatività',
  legale_giuridico: 'Legale e Giuridico',
  trasporti_logistica: 'Trasporti e Logistica',
  economia_circolare: 'Economia Circolare',
  bio_tecnologie: 'Bio Tecnologie',
  ux_ui: 'UX/UI',
  industria_videogiochi: 'Industria Videogiochi',
  archeologia_patrimonio: 'Archeologia e Patrimonio',
  space_economy: 'Space Economy',
  intelligence_geopolitica: 'Intelligence Geopolitica',
  etica_regolamentazione: 'Etica e Regolamentazione',
  robotica: 'Robotica',
  blockchain: 'Blockchain',
  intelligenza_artificiale: 'Intelligenza Artificiale',
  droni: 'Droni',
  green_energy: 'Green Energy',
  altro: 'Altro',
};

/**
 * An unknown key is shown as it came: "robotica" gives "Robotica", "pesca" stays "pesca".
 * `Object.hasOwn` keeps a key such as "toString" from finding what every object inherits.
 */
export const industryLabel = (key: string) =>
  Object.hasOwn(industryLabels, key) ? industryLabels[key]! : key;

/** What the hero shows of a company. */
export interface HeroCompany {
  name?: string | null;
  alias?: string | null;
  logo_url?: string | null;
  cover_image_url?: string | null;
  description?: string | null;
  /**
   * Shown in the hero's panel when `description` is empty.
   */
  culture_description?: string | null;
  industry?: string | null;
  city?: string | null;
  employee_count?: string | number | null;
  is_verified?: boolean | null;
  verification_badge_status?: string | null;
}

/**
 * Only an exact true counts as verified. A missing or null status does not take the badge away;
 * "suspended" does.
 */
export const hasActiveVerifiedBadge = (company: HeroCompany) =>
  company.is_verified === true && company.verification_badge_status !== 'suspended';
