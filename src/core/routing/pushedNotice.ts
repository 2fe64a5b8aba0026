/** Said where a system notification was pressed, and opened a page that shows another profile. */
export const isForOtherProfileText =
  'Questa notifica è per un altro profilo. Cambia profilo per aprirla.';
