#include "portal/replies.h"

#include <pugixml.hpp>

#include <iterator>

#include "common/log.h"
#include "common/text.h"
#include "zan_call/errors.h"

namespace zan::portal {

namespace {

pugi::xml_node load(pugi::xml_document& document, std::string_view xml) {
    if (!document.load_buffer(xml.data(), xml.size())) return {};
    return document.document_element();
}

// ---- Server parameters

// Two numbers, then the list.
void read_call_backs(pugi::xml_node parameter, SR_S_AA_ACB_LIST& list) {
    const pugi::xml_node first = parameter.first_child();
    list = {};
    list.ulFirst = first.text().as_uint();
    list.ulSecond = first.next_sibling().text().as_uint();
    for (const pugi::xml_node& entry : parameter.last_child()) {
        if (list.ulCount == std::size(list.astEntry)) break;
        SR_S_AA_ACB& call_back = list.astEntry[list.ulCount++];
        copy_text(call_back.acCallee, entry.attribute("callee").value());
        call_back.ulTime = entry.attribute("bTime").as_uint();
    }
}

// One number, then the list: who the secretaries are, or at which stations they sit.
void read_secretaries(pugi::xml_node parameter, SR_S_AA_SECRETARY_LIST& list) {
    list = {};
    list.ulHead = parameter.first_child().text().as_uint();
    SR_S_AA_SECRETARY* next = list.astEntry;
    for (const pugi::xml_node& entry : parameter.last_child()) {
        if (next == std::end(list.astEntry)) break;
        next->ulIndex = entry.attribute("index").as_uint();
        next->ulType = entry.attribute("type").as_uint();
        copy_text(next->acNumber, entry.first_child().text().get());
        ++next;
    }
}

// ---- The desk phone

bool read_key(pugi::xml_node line, SR_S_AA_DEVICE_INFO& device) {
    const uint32_t index = line.child("key").text().as_uint();
    if (index < 1 || index > std::size(device.astLineKey)) {
        LOG_ERROR("lineIndex %u is invalid", index);
        return false;
    }
    SR_S_AA_LINE_KEY& key = device.astLineKey[index - 1];
    key.ulIndex = index;
    key.bPresent = 1;
    key.ulButtonType = line.child("BtnType").text().as_uint();
    key.ulCallsPerLine = line.child("Callsperline").text().as_uint(2);
    copy_text(key.acNumber, line.child_value("Number"));
    copy_text(key.acLabel, line.child_value("Label"));
    copy_text(key.acActionData, line.child_value("ActionData"));
    copy_text(key.acCentrexNumber, line.child_value("CentrexNum"));
    return true;
}

void read_switch(pugi::xml_node element, uint32_t& present, uint32_t& value) {
    present = static_cast<bool>(element.text());
    value = element.text().as_uint();
}

}  // namespace

std::optional<std::string> read_random_number(std::string_view xml) {
    pugi::xml_document document;
    const pugi::xml_node result = load(document, xml).first_child();
    std::string number = result.next_sibling().text().get();
    // Its Base64 begins a key text of fixed length.
    constexpr size_t longest = 99;
    if (!result.text() || result.text().as_int() != 0 || number.empty() || number.size() > longest) return {};
    return number;
}

bool read_server_parameters(std::string_view xml, SR_S_AA_RESULT& result) {
    pugi::xml_document document;
    const pugi::xml_node service = load(document, xml).child("srv");
    if (!service.child("param")) return false;
    for (const pugi::xml_node& parameter : service.children("param")) {
        const std::string_view kind = parameter.attribute("id").value();
        if (kind == "acb") read_call_backs(parameter, result.stCallBacks);
        if (kind == "Secretary") read_secretaries(parameter, result.stSecretaries);
        if (kind == "Secretary Station") read_secretaries(parameter, result.stSecretaryStations);
    }
    return true;
}

std::optional<uint32_t> read_address_search(std::string_view xml) {
    pugi::xml_document document;
    const pugi::xml_node profile = load(document, xml).child("ServiceProfile");
    const pugi::xml_node parameter =
        profile.child("ComponentParamList").find_child([](const pugi::xml_node& candidate) {
            return std::string_view(candidate.child_value("Key")) == "queryentsearchtype";
        });
    if (!parameter) return {};
    return parameter.child("Value").text().as_uint();
}

bool read_device(std::string_view xml, SR_S_AA_DEVICE_INFO& device) {
    pugi::xml_document document;
    const pugi::xml_node root = load(document, xml);
    if (!root) return false;
    device = {};
    const pugi::xml_node phone = root.child("device");
    read_switch(phone.child("DNDConfig"), device.bHasDnd, device.ulDnd);
    read_switch(phone.child("extensionmobility"), device.bHasExtensionMobility, device.ulExtensionMobility);
    for (const pugi::xml_node& line : phone.children("line")) read_key(line, device);
    for (const SR_S_AA_LINE_KEY& key : device.astLineKey)
        if (key.bPresent) device.aulLineIndex[device.ulLineCount++] = key.ulIndex;
    return true;
}

Result read_directory_account(std::string_view xml, CALL_S_AD_AUTH_RESULT& account) {
    pugi::xml_document document;
    const pugi::xml_node message = load(document, xml);
    const pugi::xml_text code = message.child("head").child("retcode").text();
    if (!code) return CALL_E_ERR_AA_PARSE_XML_FAILED;
    if (std::string_view(code.get()) != "0") {
        LOG_ERROR("Auth failed![%s]", code.get());
        return CALL_E_ERR_AD_AUTH_FAILED;
    }
    const pugi::xml_node parameters = message.child("body").child("params");
    copy_text(account.acSipNumber, parameters.child_value("sipeid"));
    copy_text(account.acSipPassword, parameters.child_value("eidpwd"));
    return account.acSipNumber[0] ? 0 : uint32_t{CALL_E_ERR_AA_PARSE_XML_FAILED};
}

}  // namespace zan::portal
