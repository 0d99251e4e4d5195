/** What people sign, word for word. */
export const SIGNATURE_LEGAL_TEXT = {
  patientConsent:
    'I consent to medical evaluation and treatment by Halvoric event medical staff. I understand this is event first-aid/medical care and is not a substitute for evaluation at a hospital or by my own physician.',
  patientRefusal:
    'I have been advised of my condition and the recommended care and/or transport to a hospital, and of the risks of refusing — which may include worsening of my condition, permanent harm, or death. I am declining of my own free will and against medical advice. I release Halvoric and its staff from liability for this decision and understand I may call 911 or seek care at any time.',
  witness:
    "I witnessed the patient's signature/refusal above. To the best of my knowledge the patient signed voluntarily and the documentation reflects what occurred.",
  discharge:
    'I have received and understand my discharge and aftercare instructions, and will seek further care if my condition worsens or does not improve.',
  suture:
    'I have received and understand the wound-care instructions, including signs of infection, and will seek follow-up care as directed or if problems develop.',
  narcotics:
    'I witnessed the controlled-substance count and reconciliation recorded above and, to the best of my knowledge, the quantities documented are accurate at the time of this signature.',
  guardianVerbal:
    "I attest that I spoke with the patient's parent or legal guardian and that they provided the treatment and transport authorizations recorded on this form. I am signing as the witness who documented this verbal consent.",
} as const;
