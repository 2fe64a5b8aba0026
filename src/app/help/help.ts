import { finderOf } from '#core/data/plain.ts';
import { calendarSettingsPath, settingsPath, spotifySettingsPath } from '#core/routing/paths.ts';

export const helpTopics = [
  { id: 'all', label: 'Tutti gli argomenti' },
  { id: 'profile', label: 'Profilo e account' },
  { id: 'work', label: 'Lavoro e opportunità' },
  { id: 'privacy', label: 'Privacy e dati' },
  { id: 'connections', label: 'Collegamenti e notifiche' },
  { id: 'support', label: 'Uso dell’app' },
] as const;

export type HelpTopic = (typeof helpTopics)[number]['id'];

export interface HelpQuestion {
  id: string;
  category: Exclude<HelpTopic, 'all'>;
  question: string;
  answer: string;
  links: readonly { label: string; to: string }[];
}

export const helpQuestions: readonly HelpQuestion[] = [
  {
    id: 'profile',
    category: 'profile',
    question: 'Come completo il mio profilo?',
    answer:
      'Apri Impostazioni e scegli “Profilo, visibilità e Radar”. Con “Gestisci il profilo” arrivi agli strumenti per modificare dati, esperienze e competenze.',
    links: [{ label: 'Apri Profilo, visibilità e Radar', to: settingsPath('profile') }],
  },
  {
    id: 'context',
    category: 'profile',
    question: 'È normale che le azioni cambino tra lavoratore e azienda?',
    answer:
      'Sì, ogni profilo offre solo le azioni che gli spettano. Per cambiare profilo tocca il tuo nome, in alto nella Home. In un’azienda contano anche il ruolo e i permessi ricevuti: leggere una guida non ne concede.',
    links: [],
  },
  {
    id: 'account',
    category: 'profile',
    question: 'Come esco dal mio account?',
    answer:
      'Apri il menu e, in “Impostazioni & Supporto”, scegli “Logout”. In alternativa apri “Account e sicurezza” nelle Impostazioni e usa “Disconnetti questo account”.',
    links: [{ label: 'Apri Account e sicurezza', to: settingsPath('account') }],
  },
  {
    id: 'opportunities',
    category: 'work',
    question: 'Dove trovo le opportunità di lavoro?',
    answer:
      'Nel menu del profilo lavoratore scegli “Trova lavoro”: si apre Esplora. Cerca un ruolo o un luogo e usa i filtri per restringere i risultati.',
    links: [{ label: 'Apri Esplora', to: '/Esplora' }],
  },
  {
    id: 'interest',
    category: 'work',
    question: 'Mostrare interesse equivale a candidarsi?',
    answer:
      'No, l’interesse per un suggerimento di Smart Matches non invia una candidatura. Per candidarti apri l’annuncio e completa la richiesta da lì.',
    links: [{ label: 'Apri Smart Matches', to: '/SmartMatches' }],
  },
  {
    id: 'progress',
    category: 'work',
    question: 'Come leggo progressi e traguardi?',
    answer:
      'Apri “Progressi” dal menu del profilo lavoratore. Trovi ciò che hai già completato e i traguardi ancora aperti.',
    links: [],
  },
  {
    id: 'visibility',
    category: 'privacy',
    question: 'Come scelgo chi vede il mio profilo?',
    answer:
      'In Impostazioni apri “Profilo, visibilità e Radar” e cerca “Chi può vedere cosa”. Community, web, foto e sezioni del profilo sono scelte distinte.',
    links: [{ label: 'Apri Chi può vedere cosa', to: settingsPath('profile', 'visibility') }],
  },
  {
    id: 'rights',
    category: 'privacy',
    question: 'Dove sono le richieste sui miei dati?',
    answer:
      'In Impostazioni apri “I tuoi dati”. Lì invii le richieste privacy e ne segui lo stato. L’eliminazione dell’account è un’operazione distinta.',
    links: [{ label: 'Apri I tuoi dati', to: settingsPath('data', 'rights') }],
  },
  {
    id: 'spotify',
    category: 'connections',
    question: 'Collegare Spotify mostra a tutti che cosa ascolto?',
    answer:
      'No, il collegamento e il consenso a mostrare l’ascolto sono separati. Trovi entrambi in Impostazioni, nel gruppo “Collegamenti”.',
    links: [{ label: 'Apri Spotify nelle Impostazioni', to: spotifySettingsPath }],
  },
  {
    id: 'calendar',
    category: 'connections',
    question: 'Dove gestisco il collegamento con Google Calendar?',
    answer:
      'Apri l’Agenda e vai ai collegamenti Calendar. Da lì gestisci collegamento, importazione ed esportazione.',
    links: [{ label: 'Apri i collegamenti dell’Agenda', to: calendarSettingsPath }],
  },
  {
    id: 'notifications',
    category: 'connections',
    question: 'Le preferenze dell’app attivano le notifiche del dispositivo?',
    answer:
      'No, in “Notifiche e dispositivo” scegli quali avvisi vuoi ricevere. Il permesso di mostrarli si concede nelle impostazioni del dispositivo.',
    links: [{ label: 'Apri Notifiche e dispositivo', to: settingsPath('notifications') }],
  },
  {
    id: 'theme',
    category: 'support',
    question: 'Come passo dal tema chiaro a quello scuro?',
    answer:
      'Apri il menu e tocca “Modalità” in basso. “Automatico (dispositivo)” segue il tema del dispositivo. Gli stessi comandi sono in Impostazioni, nel gruppo “Preferenze app”.',
    links: [{ label: 'Apri Preferenze app', to: settingsPath('preferences') }],
  },
  {
    id: 'problem',
    category: 'support',
    question: 'Che cosa faccio se una funzione non risponde?',
    answer:
      'Controlla la connessione e usa “Riprova”, se compare. Se non basta, chiudi e riapri l’app. In “Assistenza e informazioni” trovi la versione installata.',
    links: [{ label: 'Apri Assistenza e informazioni', to: settingsPath('support') }],
  },
  {
    id: 'report',
    category: 'support',
    question: 'Posso inviare una segnalazione da questa pagina?',
    answer:
      'No, da questa pagina non parte alcun messaggio. Per segnalare un contenuto apri il suo menu e scegli “Segnala”.',
    links: [],
  },
  {
    id: 'premium',
    category: 'support',
    question: 'Dove trovo aiuto sui piani Premium?',
    answer:
      'Apri “Premium” dal menu, in “Impostazioni & Supporto”. La pagina descrive i piani previsti e che cosa comprendono.',
    links: [],
  },
];

export const maxQueryLength = 160;

/** The questions of a topic that hold every word, in any order. */
export function searchHelpQuestions(query = '', topic: string = 'all'): HelpQuestion[] {
  const finds = finderOf(query.slice(0, maxQueryLength));
  const everywhere = topic === 'all' || !helpTopics.some(({ id }) => id === topic);
  return helpQuestions.filter(
    ({ category, question, answer }) =>
      (everywhere || category === topic) && finds(question, answer),
  );
}
