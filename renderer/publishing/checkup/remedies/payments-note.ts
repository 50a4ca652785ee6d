const externalPaymentGuideline = 'Guideline 3.1.3(e)';
const paymentProviderNames = [
  ['stripe', 'Stripe'],
  ['paypal', 'PayPal'],
  ['alipay', 'Alipay'],
  ['razorpay', 'Razorpay'],
  ['midtrans', 'Midtrans'],
] as const;

export const longestInstructions = 3000;

/** For Apple's reviewer, so always in English. */
export function paymentsReviewNote(packages: readonly string[]): string {
  const names = packages.map(
    (name) => paymentProviderNames.find(([part]) => name.includes(part))?.[1] ?? name,
  );
  const providers = [...new Set(names)].join(', ') || 'a third-party payment provider';
  return `Payments: this app only sells physical goods or services that are delivered and used outside the app, so per App Store Review ${externalPaymentGuideline} they are paid through ${providers} rather than in-app purchase. No digital content, subscriptions or in-app features are sold.`;
}

export const hasPaymentsNote = (instructions: string) => instructions.includes(externalPaymentGuideline);

/** null when there is no room for the whole note. */
export function withPaymentsNote(instructions: string, note: string): string | null {
  if (hasPaymentsNote(instructions)) return instructions;
  const joined = [instructions.trim(), note].filter(Boolean).join('\n\n');
  return joined.length <= longestInstructions ? joined : null;
}
