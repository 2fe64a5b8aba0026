/*
 * Sows made-up collective agreements into the demonstration data, with their pay levels and the
 * companies that apply them. The constants hold only what differs from one agreement to the next;
 * sowCatalog fills in the defaults and works out yearly and hourly pay from the monthly figure. It
 * makes two passes, joined by a map from agreement code to the new row id: agreements with their
 * levels first, then the company links. Companies are found by alias, so they must be in the
 * database before the call. A demo job that names an agreement is bound through these same three
 * tables, so the catalog has to be sown before such jobs are built.
 */
import type { Database } from '../../core/database.ts';
import { newId } from '../../core/tools.ts';
import { ownerOfAlias } from '../../domain/aliases.ts';

/* Made-up codes and figures. The pages call agreements official, so each name says what it is. */

type Level = readonly [code: string, name: string, roles: string, monthly: number];

/**
 * One agreement in short form. The code is the key in the table below and also ends up in the
 * catalog key and the source address.
 */
interface DemoAgreement {
  sector: string;
  scope: string;
  /**
   * Pays in a year, 13 when left out. With 14, as in DM02, a monthly 1865 becomes 26110 a year.
   */
  payments?: number;
  /**
   * Weekly hours, 40 when left out. They go on the agreement and on each of its levels, and they
   * set the hourly pay.
   */
  hours?: number;
  /**
   * May be empty, as for DM08 and DM09: the agreement row is still written, but no job can be
   * bound to it because a binding needs a level.
   */
  levels: readonly Level[];
  /** Its pay table still waits for an administrator. */
  unverified?: true;
  /**
   * Columns for the agreement row alone, spread last so that they win over the computed ones. DM08
   * replaces its name this way, and DM09 gains an end of validity; level rows do not see them.
   */
  columns?: object;
}

const agreements: Record<string, DemoAgreement> = {
  DM01: {
    sector: 'Legno e arredo',
    scope: 'Imprese artigiane del legno, del mobile e dell’arredamento.',
    payments: 13,
    levels: [
      ['A', 'Capo reparto', 'Coordina le lavorazioni e le persone del laboratorio.', 2010.5],
      ['C', 'Operaio specializzato', 'Costruisce arredi dal disegno in autonomia.', 1782.3],
      [
        'D',
        'Operaio qualificato o impiegato',
        'Esegue lavorazioni e pratiche su istruzione.',
        1654.41,
      ],
      ['F', 'Addetto di primo ingresso', 'Mansioni semplici, con affiancamento.', 1436],
    ],
  },
  DM02: {
    sector: 'Panificazione',
    scope: 'Panifici, laboratori e rivendite di prodotti da forno.',
    payments: 14,
    levels: [
      ['A1', 'Capo fornaio', 'Risponde di impasti e cotture.', 1865],
      ['A2', 'Panettiere qualificato', 'Impasta, forma e inforna.', 1668.2],
      ['B2', 'Addetto alla vendita', 'Serve al banco e tiene la cassa.', 1492.75],
      ['B4', 'Aiutante', 'Aiuta in laboratorio e nelle consegne.', 1375],
    ],
  },
  DM03: {
    sector: 'Metalmeccanica e impianti',
    scope: 'Installazione e manutenzione di impianti.',
    payments: 13,
    levels: [
      ['2', 'Tecnico progettista', 'Progetta impianti e segue i cantieri.', 2148],
      ['4', 'Installatore specializzato', 'Installa e collauda in autonomia.', 1806.6],
      ['5', 'Installatore qualificato', 'Monta e cabla su schema.', 1690],
      ['6', 'Aiuto installatore', 'Affianca la squadra.', 1548.9],
    ],
  },
  DM04: {
    sector: 'Servizi socio-assistenziali',
    scope: 'Assistenza a domicilio e in struttura.',
    payments: 13,
    hours: 38,
    levels: [
      ['E1', 'Coordinatore', 'Organizza turni e piani di assistenza.', 1948],
      ['D2', 'Infermiere', 'Presta cure infermieristiche.', 1827.4],
      ['C2', 'Operatore socio-sanitario', 'Assiste la persona nella vita quotidiana.', 1605.15],
      ['B1', 'Assistente di base', 'Compagnia e aiuto domestico.', 1431],
    ],
  },
  DM05: {
    sector: 'Agricoltura',
    scope: 'Aziende agricole, cantine e frantoi.',
    payments: 14,
    hours: 39,
    levels: [
      ['1', 'Operaio specializzato', 'Pota, conduce mezzi, lavora in cantina.', 1692],
      ['2', 'Operaio qualificato', 'Esegue le lavorazioni stagionali.', 1534.8],
      ['3', 'Operaio comune', 'Raccolta e mansioni generiche.', 1352],
    ],
  },
  DM06: {
    sector: 'Terziario e commercio',
    scope: 'Commercio, distribuzione e servizi.',
    payments: 14,
    levels: [
      ['2', 'Responsabile', 'Coordina un ufficio o un negozio.', 2125],
      ['4', 'Commesso o impiegato', 'Vendita e lavoro d’ufficio.', 1718.75],
      ['5', 'Aiuto commesso', 'Riordino e supporto alla vendita.', 1602],
    ],
  },
  DM07: {
    sector: 'Turismo e pubblici esercizi',
    scope: 'Ristoranti, bar, alberghi e agriturismi.',
    payments: 14,
    unverified: true,
    levels: [
      ['4', 'Cuoco', 'Conduce una partita.', 1640],
      ['5', 'Cameriere', 'Serve in sala.', 1528],
    ],
  },
  DM08: {
    sector: 'Apprendistato nell’artigianato',
    scope: 'Regole comuni per la formazione degli apprendisti.',
    levels: [],
    columns: {
      name: 'Accordo sull’apprendistato artigiano (dati dimostrativi)',
      agreement_family: 'interconfederal',
      source_dataset: 'interconfederal',
      is_primary_selectable: false,
    },
  },
  DM09: {
    sector: 'Ceramica',
    scope: 'Laboratori di ceramica e terracotta.',
    levels: [],
    columns: { valid_to: '2023-12-31' },
  },
};

/** By company alias; the first is its principal agreement. */
const declared = {
  ferrerolegno: ['DM01', 'DM06'],
  fornovesuvio: ['DM02', 'DM07'],
  solediponente: ['DM03'],
  'casa-adige': ['DM04'],
  vignedisanluri: ['DM05'],
};

/**
 * Rounds to two decimals, since products and quotients of the monthly pay can have more.
 */
const cents = (amount: number) => Math.round(amount * 100) / 100;

export function sowCatalog(db: Database, now: string): void {
  const valid_from = '2020-01-01';
  // Filled by the first pass and read by the second. Each code in `declared` must therefore also
  // be a key of `agreements`, or its link would have no agreement id.
  const ids = new Map<string, string>();
  for (const [code, agreement] of Object.entries(agreements)) {
    const { sector, scope, payments = 13, hours = 40, levels, unverified, columns } = agreement;
    const id = newId();
    ids.set(code, id);
    db.insert('ccnl_agreement', {
      id,
      catalog_key: `demo:${code}`,
      cnel_code: code,
      name: `CCNL ${sector} (dati dimostrativi)`,
      short_name: `${sector} (dati dimostrativi)`,
      scope_description: scope,
      default_weekly_hours: hours,
      source_url: `https://contratti.example/${code}`,
      source_updated_at: now,
      valid_from,
      ...columns,
    });
    // Hourly pay divides the month by its average hours, weekly hours × 52 / 12. For E1 of DM04
    // that is 38 × 52 / 12 = 164.67 hours, so 1948 a month gives 11.83 an hour, and 25324 a year
    // over 13 pays.
    for (const [level_code, level_name, role_summary, monthly] of levels) {
      db.insert('ccnl_level', {
        id: newId(),
        collective_agreement_id: id,
        level_code,
        level_name,
        role_summary,
        minimum_monthly_gross: monthly,
        minimum_annual_gross: cents(monthly * payments),
        minimum_hourly_gross: cents(monthly / ((hours * 52) / 12)),
        monthly_payments: payments,
        weekly_hours: hours,
        verification_status: unverified ? 'pending_review' : 'verified_manual',
        valid_from,
      });
    }
  }
  for (const [alias, codes] of Object.entries(declared)) {
    // A data folder in use may have renamed or lost the company since.
    const company = ownerOfAlias(db, alias);
    // A company that was not found gets an empty list and so no links. For the others the order of
    // the codes matters: ferrerolegno has DM01 as primary and DM06 as secondary.
    for (const code of company ? codes : []) {
      db.insert('ccnl_company_link', {
        id: newId(),
        company_id: company?.context_id,
        collective_agreement_id: ids.get(code),
        is_primary: code === codes[0],
        agreement_version: 1,
        created_at: now,
      });
    }
  }
}
