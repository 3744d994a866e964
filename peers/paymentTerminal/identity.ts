export const SERIAL_NUMBER = 'PAV000000001';
/** An address that is reserved for examples; the relay leads it to the stand-in's port. */
export const TERMINAL_IP = '192.0.2.20';
/** What the stand-in handheld needs to have the terminal's app installed. */
export const PAYMENT_APP = { package: 'tr.com.overtech.overpay_pos', url: '/payment-app' };
export const TERMINAL_LOGIN = { UserName: 'kasa', Password: 'kasa-parola', Pin: '246810' };
