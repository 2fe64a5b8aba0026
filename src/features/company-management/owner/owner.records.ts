import type { ReactNode } from 'react';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import type { AliasChecks } from '#core/identity/aliasRules.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { NetworkRuntime } from '#features/network/connections/networkPage.records.ts';
import type { ProfileMediaService } from '#features/profile/images/profileMedia.records.ts';
import type { IdentityImageService } from '#storage/images/identityImage.records.ts';
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import type { CompanySharingPanelKey } from '../sharing/sharing.records.ts';

/** Title and description of each section's sheet. */
export const companyEditorSections = {
  identity: ['Dati aziendali', 'Settore, sede, contatti e dati fiscali.'],
  brand: ['Logo e copertina', 'Personalizza le immagini del profilo.'],
  inbound: ['Richieste ricevute', 'Candidature e proposte dal profilo pubblico.'],
  reality: ['Condizioni e impegni', 'Ririzud Izad: lavoro, selezione e trasparenza.'],
  ccnl: ['Contratti applicati', 'CCNL, ambito di applicazione e visibilità.'],
  verification: ['Verifica azienda', 'Stato della richiesta e dati per la revisione.'],
  team: ['Team azienda', 'Persone, ruoli e accessi aziendali.'],
  culture: ['Cultura aziendale', 'Racconta valori, ambiente e modo di lavorare.'],
  projects: ['Progetti pubblici', 'Gestisci ciò che l’azienda sta costruendo.'],
  needs: ['Ricerche pubbliche', 'Gestisci figure, competenze e capacità ricercate.'],
} as const;
export type CompanySection = keyof typeof companyEditorSections;

/** What lies over the page: one at a time. */
export type CompanyDialog =
  | { kind: 'section'; section: CompanySection }
  | { kind: 'sharing'; panel: CompanySharingPanelKey }
  | { kind: 'network'; metric: 'connections' | 'radar' }
  | { kind: 'picture'; of: 'logo' | 'cover' }
  | { kind: 'quick' | 'layout' | 'reviews' | 'endorsements' };

type Part = (visit: { active: boolean }) => ReactNode;
type DialogPart = (visit: { active: boolean; onClose(): void }) => ReactNode;

/** What other features show here, bound to their services by the route. No part, no tab or button. */
export interface CompanyOwnerParts {
  jobs?: Part;
  activity?: Part;
  agenda?: Part;
  /** The button "Prove pratiche" with its dialog. */
  practicalTests?: Part;
  reviews?: DialogPart;
  endorsements?: DialogPart;
}

type Action = (() => void) | undefined;
type Calls<Name extends keyof CompanyOperations> = Pick<CompanyOperations, Name>;

export interface CompanyOwnerRuntime extends ScreenRuntime {
  /** The page is on screen. */
  active: boolean;
  /** The address is this page's, also while the application is in the background. */
  routeActive: boolean;
  isInteractive(): boolean;
  canParkRef?: ParkRef;
  service: Calls<'getManagement' | 'updateProfile'> & NotificationEvents;
  /** Reads the page as others see it. */
  profileService: Calls<'getPublicProfile'>;
  mediaService: ProfileMediaService & IdentityImageService;
  collectionsService: Calls<'manageProjects' | 'manageNeeds'>;
  ccnlService: Calls<'manageCollectiveAgreements' | 'getCollectiveAgreementCatalog'>;
  realityService: Calls<'getRealityCard' | 'manageReality'> | null;
  inboundService: Calls<'manageInboundRequests'>;
  teamService: Calls<'manageMembers'>;
  /** Of the person who acts for the company. */
  ownAlias: string | null | undefined;
  verificationService: Calls<'manageVerification'>;
  aliasChecksService: AliasChecks;
  networkRuntime?: NetworkRuntime;
  connectionCount?: number | null;
  parts: CompanyOwnerParts;
  /** Header and menus are out of date: name or logo were saved, or the company is no longer ours. */
  onContextsChanged(): void;
  onCreateStory?: Action;
  onOpenPreview?: Action;
  onOpenAnalytics?: Action;
  onOpenPremium?: Action;
}
