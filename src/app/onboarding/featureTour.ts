/*
 * Holds the slides of the feature carousel as plain data, with no logic. SpacePreviewStep walks
 * the list by index and takes its length from it, so slides can be added or moved here without
 * touching the arrows or dots.
 */
import {
  AgreementIcon,
  type Icon,
  JobsIcon,
  MessagesIcon,
  StoryIcon,
  ValueIcon,
} from '#ui/icons.ts';

/**
 * Also handed to FeaturePreview to pick the illustration, so a new key has to be known there too.
 */
export type FeatureKey = 'feed' | 'work' | 'ai' | 'network' | 'agreements';

interface FeatureSlide {
  id: FeatureKey;
  icon: Icon;
  eyebrow: string;
  title: string;
  desc: string;
  /**
   * Used as React keys, so no text may occur twice within one slide.
   */
  pills: string[];
}

/**
 * Array order is display order, and the first entry is the one shown on arrival. Ids must be
 * unique, as they key the dots.
 */
export const onboardingFeatureTour: readonly FeatureSlide[] = [
  {
    id: 'feed',
    icon: StoryIcon,
    eyebrow: 'Community viva',
    title: 'Feed, Stories e Flash',
    desc: 'Post, racconti rapidi e lavori urgenti in un unico flusso.',
    pills: ['Feed', 'Stories', 'Flash'],
  },
  {
    id: 'work',
    icon: JobsIcon,
    eyebrow: 'Opportunità reali',
    title: 'Lavoro, Radar e Skill Match',
    desc: 'Opportunità vicine e compatibilità basata sulle competenze.',
    pills: ['Lavori', 'Radar', 'Skill Match'],
  },
  {
    id: 'ai',
    icon: ValueIcon,
    eyebrow: 'Matching intelligente',
    title: 'SmartMatch e Signal AI',
    desc: 'Segnali professionali più leggibili tra persone e aziende.',
    pills: ['SmartMatch', 'Signal AI', 'Insights'],
  },
  {
    id: 'network',
    icon: MessagesIcon,
    eyebrow: 'Relazioni dirette',
    title: 'Chat, Network e Dual persona',
    desc: 'Conversazioni, connessioni e identità separate.',
    pills: ['Chat', 'Network', 'Dual persona'],
  },
  {
    id: 'agreements',
    icon: AgreementIcon,
    eyebrow: 'Opportunità concrete',
    title: 'Candidature e Accordi',
    desc: 'Invia candidature, ricevi proposte e gestisci gli accordi direttamente in Vesk.',
    pills: ['Candidature', 'Accordi', 'Contratti'],
  },
];
