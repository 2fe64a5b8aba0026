/*
 * Builds the list of plans shown to a worker or a company from fixed texts, without reading or
 * writing anything itself. The caller passes the type and the ids of the plans already asked for.
 * Each offer is joined by its position to an id from `premiumPlanIds`, and that position also
 * decides whether the plan is current and whether its features are available. Prices stay null at
 * every tier.
 */
import type { ContextType } from '#core/identity/scope.ts';
import { type Plan, premiumPlanIds } from '#features/settings/plans/plans.records.ts';
import type { Context } from '../contexts.ts';

interface Offer {
  name: string;
  description: string;
  /**
   * Taken apart by position in `plansOf`. All three members are strings, so the compiler would not
   * notice a label and a detail that changed places.
   */
  features: [key: string, label: string, detail: string][];
}

/** By tier. The first names only what the application does today. */
const offers: Record<ContextType, Offer[]> = {
  worker: [
    {
      name: 'Free Beta',
      description: 'Tutto ciò che serve per farti conoscere.',
      features: [
        ['profile', 'Profilo professionale', 'Esperienze, competenze e portfolio in una pagina.'],
        ['network', 'Network e messaggi', 'Collegati con persone e aziende e scrivi loro.'],
        ['posts', 'Post, Stories e Reel', 'Racconta il tuo lavoro alla tua rete.'],
      ],
    },
    {
      name: 'Pro',
      description: 'Per chi cerca la prossima opportunità.',
      features: [
        ['insights', 'Statistiche estese', 'L’andamento del tuo profilo su periodi più lunghi.'],
        ['alerts', 'Avvisi su misura', 'Più criteri per le ricerche che vuoi seguire.'],
      ],
    },
    {
      name: 'Elite',
      description: 'Per chi vuole pianificare la propria crescita.',
      features: [
        ['career', 'Percorsi di carriera', 'Le competenze che ti separano dal ruolo che vuoi.'],
        ['support', 'Assistenza prioritaria', 'Un canale dedicato per le tue domande.'],
      ],
    },
  ],
  company: [
    {
      name: 'Free Beta',
      description: 'Tutto ciò che serve per presentare l’azienda.',
      features: [
        ['profile', 'Pagina aziendale', 'Identità, contenuti e recensioni in una pagina.'],
        ['jobs', 'Annunci di lavoro', 'Pubblica posizioni Carriera e lavori Flash.'],
        ['network', 'Network e messaggi', 'Collegati con i professionisti e scrivi loro.'],
      ],
    },
    {
      name: 'Pro',
      description: 'Per chi assume con regolarità.',
      features: [
        ['templates', 'Modelli di annuncio', 'Ripubblica le posizioni ricorrenti in un tocco.'],
        ['insights', 'Statistiche estese', 'Confronta gli annunci su periodi più lunghi.'],
      ],
    },
    {
      name: 'Business',
      description: 'Per organizzazioni con più sedi.',
      features: [
        ['sites', 'Gestione di più sedi', 'Team e annunci distinti per ogni sede.'],
        ['support', 'Assistenza prioritaria', 'Un canale dedicato per il tuo team.'],
      ],
    },
  ],
};

/**
 * `requested` holds plan ids, not names or tiers. An id that belongs to no plan of this type is
 * ignored, and an empty list leaves every plan unrequested.
 */
export const plansOf = (type: ContextType, requested: readonly string[]): Plan[] =>
  offers[type].map(({ name, description, features }, tier) => {
    // The order of the offers must follow that of `premiumPlanIds`. The `!` only quiets the
    // compiler: an offer added without its id would go out with an undefined one.
    const id = premiumPlanIds(type)[tier]!;
    // Each feature takes the status of its plan. For a worker, Free Beta is tier 0 and active,
    // while Pro (1) and Elite (2) are planned.
    const status = tier === 0 ? 'active' : 'planned';
    return {
      id,
      context_type: type,
      name,
      tier,
      status,
      description,
      features: features.map(([key, label, detail]) => ({
        key,
        label,
        detail,
        availability: status,
      })),
      current: tier === 0,
      requested: requested.includes(id),
      price: null,
      currency: null,
      billing_period: null,
    };
  });

/** Only those who run a company speak for it about plans. */
export const mayRequestInterest = ({ role }: Context) => role === 'owner' || role === 'admin';
