/*
 * Holds the texts of the settings groups and picks the rows to list for the current profile.
 */
import type { SettingsGroup } from '#core/routing/paths.ts';

export interface SettingsGroupRow {
  id: SettingsGroup;
  label: string;
  description: string;
}

/**
 * The order here is the order of the buttons on the page. Keep the `notifications` row, because
 * the organizer falls back to it when a destination has no row.
 */
const groups: readonly SettingsGroupRow[] = [
  {
    id: 'account',
    label: 'Account e sicurezza',
    description: 'Dati dell’account e sessione di accesso.',
  },
  {
    id: 'profile',
    label: 'Profilo, visibilità e Radar',
    description: 'Gestisci il profilo attivo e scegli come partecipare alle opportunità.',
  },
  {
    id: 'connections',
    label: 'Collegamenti',
    description: 'Spotify e Calendar: collegamento e consenso rimangono separati.',
  },
  {
    id: 'notifications',
    label: 'Notifiche e dispositivo',
    description: 'Preferenze dell’account, distinte dai permessi del dispositivo.',
  },
  {
    id: 'preferences',
    label: 'Preferenze app',
    description: 'Aspetto dell’app su questo dispositivo.',
  },
  {
    id: 'data',
    label: 'I tuoi dati',
    description: 'Richieste privacy ed eliminazione account sono operazioni distinte.',
  },
  {
    id: 'support',
    label: 'Assistenza e informazioni',
    description: 'Informazioni reali sull’app e funzioni di assistenza disponibili.',
  },
  {
    id: 'company',
    label: 'Azienda e team',
    description: 'Strumenti disponibili per le aziende a cui hai accesso.',
  },
];

/**
 * Leaves out the company row unless asked for it: `settingsGroups()` gives seven rows and
 * `settingsGroups({ company: true })` gives eight, in the same order.
 */
export const settingsGroups = ({ company = false } = {}) =>
  groups.filter(({ id }) => company || id !== 'company');
