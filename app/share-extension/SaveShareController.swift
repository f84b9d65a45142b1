import Dispatch
import Foundation
import Security
import UIKit
import UniformTypeIdentifiers

/// The share sheet. Saves text and links immediately, while the person stays in the other app. Opens our app if
/// nobody is signed in, or if it can't save the content itself, such as files.
final class SaveShareController: UIViewController {
  private var account: Account?
  /// The latest saved revision. Nil until something is saved, and again after `finish`.
  private var saved: SavedShare?
  private let heading = UILabel()
  private let line = UITextField()

  override func viewDidLoad() {
    super.viewDidLoad()
    Task { await begin() }
  }

  /// Also called when the person swipes the sheet away instead of tapping a button.
  override func viewDidDisappear(_ animated: Bool) {
    super.viewDidDisappear(animated)
    finish()
  }

  private func begin() async {
    guard let account = Account.stored(), let text = await readSharedText(),
      save(SavedShare(person: account.person, share: Capture(sharedText: text)))
    else { return openInApp() }
    self.account = account
    showSaved()
    // After this notification, iOS may end the share sheet at any time.
    NotificationCenter.default.addObserver(
      self, selector: #selector(hostWillResignActive), name: .NSExtensionHostWillResignActive, object: nil)
  }

  // MARK: What was shared

  /// The shared text and links. Nil if there are files, no text, or too much text for a share.
  private func readSharedText() async -> String? {
    let items = extensionContext?.inputItems as? [NSExtensionItem] ?? []
    var parts: [String] = []
    for provider in items.flatMap({ $0.attachments ?? [] }) {
      guard let part = await readText(from: provider) else { return nil }
      // Apps often share a link twice: separately and in the text.
      if parts.contains(where: { has(part, in: $0) }) { continue }
      parts.removeAll { has($0, in: part) }
      parts.append(part)
    }
    let text = parts.joined(separator: "\n\n").trimmingCharacters(in: .whitespacesAndNewlines)
    return text.isEmpty || text.utf16.count > 50_000 ? nil : text
  }

  /// Compares whole words. Otherwise the selected text "soup" would be lost if the page's link ends in "/soup".
  private func has(_ part: String, in text: String) -> Bool {
    part == text || text.split(whereSeparator: { $0.isWhitespace }).contains { $0 == part }
  }

  private func readText(from provider: NSItemProvider) async -> String? {
    if provider.hasItemConformingToTypeIdentifier(UTType.fileURL.identifier) { return nil }
    if provider.hasItemConformingToTypeIdentifier(UTType.url.identifier) {
      let link = try? await provider.loadItem(forTypeIdentifier: UTType.url.identifier)
      return (link as? URL)?.absoluteString
    }
    let text = try? await provider.loadItem(forTypeIdentifier: UTType.plainText.identifier)
    return text as? String ?? (text as? Data).flatMap { String(data: $0, encoding: .utf8) }
  }

  /// Shows the screen of `expo-sharing`, which stores the shared content for our app and opens it.
  private func openInApp() {
    let screen = ShareIntoViewController()
    addChild(screen)
    screen.view.frame = view.bounds
    view.addSubview(screen.view)
    screen.didMove(toParent: self)
  }

  // MARK: The sheet

  private func showSaved() {
    view.backgroundColor = .systemBackground
    heading.text = "Saved to Fendles"
    heading.font = .preferredFont(forTextStyle: .headline)
    heading.adjustsFontForContentSizeCategory = true
    heading.numberOfLines = 0
    line.placeholder = "Add a line"
    line.font = .preferredFont(forTextStyle: .body)
    line.adjustsFontForContentSizeCategory = true
    line.borderStyle = .roundedRect
    line.returnKeyType = .done
    line.addAction(UIAction { [weak self] _ in self?.done() }, for: .editingDidEndOnExit)

    let buttons = UIStackView(arrangedSubviews: [
      button("Undo") { [weak self] in self?.undo() },
      button("Open") { [weak self] in self?.openNote() },
      button("Done") { [weak self] in self?.done() },
    ])
    buttons.distribution = .equalSpacing
    let sheet = UIStackView(arrangedSubviews: [heading, line, buttons])
    sheet.axis = .vertical
    sheet.spacing = 16
    sheet.translatesAutoresizingMaskIntoConstraints = false
    view.addSubview(sheet)
    let room = view.layoutMarginsGuide
    NSLayoutConstraint.activate([
      sheet.topAnchor.constraint(equalTo: room.topAnchor, constant: 24),
      sheet.leadingAnchor.constraint(equalTo: room.leadingAnchor),
      sheet.trailingAnchor.constraint(equalTo: room.trailingAnchor),
    ])
  }

  private func button(_ title: String, action: @escaping () -> Void) -> UIButton {
    UIButton(type: .system, primaryAction: UIAction(title: title) { _ in action() })
  }

  private func done() {
    if saveLine() { finish() }
  }

  private func undo() {
    guard var undone = saved else { return }
    undone.isUndone = true
    if save(undone) { finish() }
  }

  private func openNote() {
    guard saveLine(), let id = saved?.id, let url = URL(string: "fendles://saved-share/\(id)")
    else { return }
    // Share sheets have no official way to open their app, so find the `UIApplication` among the responders.
    var responder: UIResponder? = self
    while let current = responder {
      (current as? UIApplication)?.open(url, options: [:], completionHandler: nil)
      responder = current.next
    }
    finish()
  }

  @objc private func hostWillResignActive() {
    _ = saveLine()
  }

  private func finish() {
    guard saved != nil else { return }
    _ = saveLine()
    if let saved, let account, !saved.isUndone { send(saved, for: account) }
    saved = nil
    extensionContext?.completeRequest(returningItems: nil, completionHandler: nil)
  }

  // MARK: Saving

  private func saveLine() -> Bool {
    guard var changed = saved else { return false }
    // The server accepts 100,000 UTF-16 units, including up to 50,000 of shared text. A scalar can take two.
    let context = String((line.text ?? "").unicodeScalars.prefix(24_000))
    if changed.isUndone || changed.share.context == context { return true }
    changed.share.context = context
    return save(changed)
  }

  /// Writes each revision to a new file, because the app may be reading the previous one. Returns false if that fails.
  private func save(_ share: SavedShare) -> Bool {
    var next = share
    next.share.revision += 1
    do {
      let folder = try savedShares()
      let file = folder.appendingPathComponent("\(next.id).\(next.share.revision).json")
      try JSONEncoder().encode(next).write(to: file, options: .atomic)
      saved = next
      return true
    } catch {
      heading.text = "Couldn’t save that. Is there room left on this phone?"
      return false
    }
  }

  private func savedShares() throws -> URL {
    let files = FileManager.default
    guard let container = files.containerURL(forSecurityApplicationGroupIdentifier: appGroup)
    else { throw CocoaError(.fileNoSuchFile) }
    let folder = container.appendingPathComponent("saved-shares", isDirectory: true)
    try files.createDirectory(at: folder, withIntermediateDirectories: true)
    return folder
  }

  /// Sends the share now, so that the person's other devices get the note before our app is opened. If this
  /// fails, the app sends it later.
  private func send(_ saved: SavedShare, for account: Account) {
    guard let token = account.token,
      let url = URL(string: "\(account.server)/v1/share-captures/\(saved.id)"),
      let body = try? JSONEncoder().encode(saved.share)
    else { return }
    var request = URLRequest(url: url, timeoutInterval: 20)
    request.httpMethod = "PUT"
    request.httpBody = body
    request.setValue("Bearer \(token.secret)", forHTTPHeaderField: "Authorization")
    request.setValue("application/json", forHTTPHeaderField: "Content-Type")
    // iOS keeps the share sheet running until this block returns, but only for a limited time.
    ProcessInfo.processInfo.performExpiringActivity(withReason: "Sending a share") {
      [request] isExpired in
      if isExpired { return }
      let answered = DispatchSemaphore(value: 0)
      URLSession.shared.dataTask(with: request) { _, _, _ in answered.signal() }.resume()
      answered.wait()
    }
  }
}

private let appGroup = Bundle.main.object(forInfoDictionaryKey: "AppGroupId") as? String ?? ""

private func newId() -> String { UUID().uuidString.lowercased() }

/// The content of a file for the app (`intake/share-sheet/importSavedShares.ts`).
private struct SavedShare: Encodable {
  var id = newId()
  let person: String
  var madeAt = ISO8601DateFormatter().string(from: Date())
  var isUndone = false
  var share: Capture
}

/// The request to the server (`core/wire/shareCapture.ts`).
private struct Capture: Encodable {
  var shareKey = newId()
  let sharedText: String
  var context = ""
  var revision = 0
}

/// The signed-in account, stored by the app (`account/createDeviceToken.ts`).
private struct Account: Decodable {
  struct Token: Decodable { let secret: String }

  let person: String
  let server: String
  /// Nil until the app has received one from the server.
  let token: Token?

  /// Nil if nobody is signed in.
  static func stored() -> Account? {
    let query: [CFString: Any] = [
      kSecClass: kSecClassGenericPassword,
      kSecAttrAccessGroup: appGroup,
      // `expo-secure-store` appends ":no-auth" to the name that the app gives it.
      kSecAttrService: "fendles.share-sheet:no-auth",
      kSecReturnData: true,
    ]
    var found: CFTypeRef?
    guard SecItemCopyMatching(query as CFDictionary, &found) == errSecSuccess,
      let data = found as? Data
    else { return nil }
    return try? JSONDecoder().decode(Account.self, from: data)
  }
}
