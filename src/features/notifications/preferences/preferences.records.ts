import { type Checked, flag, having } from '#core/data/exact.ts';

export const notificationPreferenceOptions = [
  {
    key: 'flash_nearby',
    label: 'Flash vicino a me',
    description: 'Avvisi sui Flash rilevanti nelle tue categorie.',
  },
  {
    key: 'flash_expiring',
    label: 'Flash in scadenza',
    description: 'Promemoria quando un tuo Flash sta per scadere.',
  },
  { key: 'messages', label: 'Messaggi', description: 'Avvisi per nuovi messaggi in chat.' },
] as const;

export const notificationPreferenceKeys = notificationPreferenceOptions.map(({ key }) => key);

export const isNotificationPreferences = having({
  flash_nearby: flag,
  flash_expiring: flag,
  messages: flag,
});
export type NotificationPreferences = Checked<typeof isNotificationPreferences>;

export const accountWithPreferences = having({
  notification_preferences: isNotificationPreferences,
});
